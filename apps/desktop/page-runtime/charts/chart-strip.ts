/** The strip under a chart that was clicked: what it shows and how, and the question why. */
import { type ChartBuild, pickChartSpec } from '#shared/charts/table/build-chart.ts';
import { type ChartSpec, KINDS } from '#shared/charts/table/chart-types.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { colLetters } from '#shared/sheets/formula/references.ts';
import { getElementId } from '../core/identity/element-ids.ts';
import { h, leaveAndRemove, tkBar, tkButton, tkIcon } from '../core/tool-kit/tool-elements.ts';
import { openToolPopover, type ToolPopover } from '../core/tool-kit/tool-popover.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss, toolSize } from '../core/tool-kit/tool-styles.ts';
import { placeUnder, reservedBand } from './place-under.ts';

/**
 * There is one strip in a document, and it is found by this id each time rather than through a
 * variable.
 */
export const STRIP_ID = 'lx-chart-strip';
export const WHY_ATTR = 'data-lx-chart-why';

/**
 * The strip changes nothing in the page itself. It reports what was picked, and the caller redraws
 * the chart or closes the strip.
 */
export interface StripActions {
  /** Another chart of the same table was picked. */
  onSpec(spec: ChartSpec): void;
  onWhy(): void;
  onClose(): void;
}

/**
 * Opening for another chart, or again after a pick, keeps the strip element and fills it with new
 * parts. Only the listeners and the figure it follows are exchanged.
 */
export function openChartStrip(figure: Element, build: ChartBuild, actions: StripActions): void {
  installStripLook();
  // An open menu belongs to a chip that is about to be replaced, so it has to go first.
  menu?.close();
  let strip = document.getElementById(STRIP_ID);
  if (!strip) {
    strip = tkBar('chart-strip', tr('toolDialogs.chart.strip'));
    strip.id = STRIP_ID;
    // A press on the strip would otherwise take the focus and the selection out of the page.
    strip.addEventListener('mousedown', (event) => event.preventDefault());
    document.body.append(strip);
  }
  strip.replaceChildren(...partsOf(build, actions));
  shownFor = figure;
  // Ends the listeners of the figure before; otherwise two figures would pull the strip to and
  // fro.
  following?.abort();
  following = new AbortController();
  const { signal } = following;
  // A figure that has left the page is noticed at the next scroll or resize, and the caller is
  // then asked to close the strip.
  const follow = () => (figure.isConnected ? positionChartStrip(document, figure) : actions.onClose());
  // Scroll events of inner elements don't bubble, so capture is needed to hear a scrolling
  // container around the chart.
  document.addEventListener('scroll', follow, { signal, capture: true, passive: true });
  addEventListener('resize', follow, { signal });
  // Comes last because the strip's size depends on the parts just put in.
  positionChartStrip(document, figure);
}

/**
 * Can be called when nothing is open, as each step allows for what isn't there. The listeners end
 * at once, while the strip itself is handed to leaveAndRemove.
 */
export function closeChartStrip(): void {
  menu?.close();
  following?.abort();
  [following, shownFor] = [null, null];
  const strip = document.getElementById(STRIP_ID);
  if (strip) leaveAndRemove(strip, 120);
}

/** The figure whose strip is open. An undo can have put another element in its place. */
export function stripFigure(): Element | null {
  if (!shownFor || shownFor.isConnected) return shownFor;
  // The detached element still carries its id, and whatever took its place under the same id is
  // the figure now. Without an id there is nothing to look for, and the answer is null.
  const id = getElementId(shownFor);
  return id ? document.querySelector(selectorForElementId(id)) : null;
}

/** Below the figure, or above it where the strip would leave the view. */
export function positionChartStrip(doc: Document, figure: Element): void {
  const strip = doc.getElementById(STRIP_ID);
  if (!strip) return;
  const size = toolSize(strip);
  const [width, height] = [size.width || 420, size.height || 46];
  const [viewWidth, viewHeight] = [innerWidth || 900, innerHeight || 800];
  const { left, right, top, bottom } = figure.getBoundingClientRect();
  // In a view 800 high with no reserved band, a strip 46 high fits below as long as the figure
  // ends at 746 or higher. The gap of 8 counts too.
  const isBelow = bottom + GAP + height <= viewHeight - reservedBand();
  const middle = (left + right) / 2 - width / 2;
  // Centred on the figure but kept 8 px from the edges of the view. Where the strip is wider than
  // the view, the outer max wins and its left end stays visible. The origin is the side that faces
  // the figure, so it changes with the placement.
  tkCss(strip, {
    left: `${Math.round(Math.max(GAP, Math.min(middle, viewWidth - width - GAP)))}px`,
    top: `${Math.round(isBelow ? bottom + GAP : Math.max(GAP, top - GAP - height))}px`,
    '--lxk-origin': isBelow ? '50% 0%' : '50% 100%',
  });
}

/**
 * Gives only the look and the starting state. The caller adds the click and keeps aria-expanded up
 * to date.
 */
export function chip(key: string, value: string, isMuted = false): HTMLButtonElement {
  const button = h('button', 'lxk-btn lxk-chart-chip');
  button.type = 'button';
  button.setAttribute(OVERLAY_ATTR, 'chart-chip');
  button.setAttribute('aria-haspopup', 'menu');
  button.setAttribute('aria-expanded', 'false');
  if (isMuted) button.setAttribute('data-muted', '');
  const chevron = tkIcon({ svg: '<path d="M6 9l6 6 6-6"/>' }, 12, 2.4);
  button.append(h('span', 'lxk-chart-key', key), h('span', 'lxk-chart-val', value), chevron);
  return button;
}

export function installStripLook(): void {
  defineToolCss('chart-strip', LOOK);
}

const GAP = 8;
/**
 * One strip at a time for the whole page: the figure it stands for, the listeners that follow it,
 * and the menu open from one of its chips.
 */
let shownFor: Element | null = null;
let following: AbortController | null = null;
let menu: ToolPopover | null = null;

interface Choice {
  label: string;
  isChosen: boolean;
  spec: ChartSpec;
}

/**
 * Built afresh for each build, so the texts and check marks fit the spec that is shown now.
 */
function partsOf(build: ChartBuild, actions: StripActions): HTMLElement[] {
  const { spec } = build;
  const kindName = (kind: string) => tr(`toolDialogs.chart.kind.${kind}`);
  const why = tkButton({ label: tr('toolDialogs.chart.why'), size: 'sm', onClick: actions.onWhy });
  why.setAttribute(WHY_ATTR, '');
  why.setAttribute('aria-haspopup', 'dialog');
  why.setAttribute('aria-expanded', 'false');
  const close = { kind: 'icon', size: 'sm', icon: 'close', ariaLabel: tr('toolDialogs.chart.close') } as const;
  const kinds = kindsFor(build).map((each) => ({
    label: kindName(each.kind),
    isChosen: each.kind === spec.kind,
    spec: each,
  }));
  return [
    choiceChip(tr('toolDialogs.chart.kind'), kindName(spec.kind), kinds, actions),
    choiceChip(tr('toolDialogs.chart.measure'), spec.y?.name ?? '–', measuresFor(build), actions),
    why,
    tkButton({ ...close, onClick: actions.onClose }),
  ];
}

/** The kinds in which the same measure can be shown. */
function kindsFor(build: ChartBuild): ChartSpec[] {
  // Grouped bars are looked up among the ready specs, without asking for a measure. The other
  // kinds are asked for with the measure shown now.
  return KINDS.flatMap((kind) => {
    const spec =
      kind === 'bar-grouped'
        ? build.specs.find((each) => each.kind === kind)
        : pickChartSpec(build, kind, columnRange(build.spec.y?.index));
    // pickChartSpec can answer with another kind than the one asked for. Such an answer is
    // dropped, or the menu would show a kind under a name that isn't its own.
    return spec?.kind === kind ? [spec] : [];
  });
}

/** The other measures, in the same kind of chart where it suits them. */
function measuresFor(build: ChartBuild): Choice[] {
  const { profile, spec } = build;
  // For grouped bars, plain bars are asked for instead, since the choice here is of one measure.
  const kind = spec.kind === 'bar-grouped' ? 'bar' : spec.kind;
  return profile.measures.flatMap((measure) => {
    // Unlike in kindsFor, a spec of another kind is accepted: the measure matters more here than
    // the form. A measure without any spec is left out.
    const pick = pickChartSpec(build, kind, columnRange(measure.index));
    return pick ? [{ label: measure.name, isChosen: measure.index === spec.y?.index, spec: pick }] : [];
  });
}

function columnRange(index: number | undefined): string | null {
  // Compared with undefined because 0 is a valid column. The result is the column's letters
  // followed by 2, a single cell that stands for the column.
  return index === undefined ? null : `${colLetters(index)}2`;
}

function choiceChip(
  key: string,
  value: string,
  choices: readonly Choice[],
  { onSpec }: StripActions,
): HTMLElement {
  // With fewer than two choices there is nothing to pick, so the chip only shows its value and
  // can't be clicked.
  const button = chip(key, value, choices.length < 2);
  button.disabled = choices.length < 2;
  button.addEventListener('click', () => {
    // Read before the menu closes, because closing sets aria-expanded back to false. Otherwise a
    // second click would open the menu again instead of shutting it.
    const wasOpen = button.getAttribute('aria-expanded') === 'true';
    menu?.close();
    if (!wasOpen) openMenu(button, key, choices, onSpec);
  });
  return button;
}

function openMenu(
  button: HTMLElement,
  label: string,
  choices: readonly Choice[],
  onSpec: StripActions['onSpec'],
): void {
  button.setAttribute('aria-expanded', 'true');
  const opened = openToolPopover({
    overlay: 'chart-menu',
    className: 'lxk-chart-choices',
    role: 'menu',
    ariaLabel: label,
    place: (el) => placeUnder(button, el),
    closeOnEscape: true,
    onClose() {
      button.setAttribute('aria-expanded', 'false');
      // Only the menu that is still the current one is forgotten, so an older one that closes late
      // can't wipe out its successor.
      if (menu === opened) menu = null;
    },
  });
  menu = opened;
  const items = choices.map((choice) => {
    const item = h('button', 'lxk-btn lxk-chart-choice', choice.label);
    item.type = 'button';
    item.setAttribute('role', 'menuitemradio');
    item.setAttribute('aria-checked', String(choice.isChosen));
    if (choice.isChosen) item.append(tkIcon('check', 14));
    item.addEventListener('click', () => {
      // Closed first, since onSpec may lead to new parts in the strip and so take away the button
      // under the menu. Picking the choice already checked just closes it.
      opened.close();
      if (!choice.isChosen) onSpec(choice.spec);
    });
    return item;
  });
  opened.el.append(...items);
  opened.el.addEventListener('keydown', ({ key }) => {
    const step = key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : 0;
    const at = items.indexOf(document.activeElement as HTMLButtonElement);
    // Adding the length before the remainder lets the keys go round: with three items, up from the
    // first gives (0 - 1 + 3) % 3 = 2, and down from the last gives 0.
    if (step) items[(at + step + items.length) % items.length]!.focus();
  });
  // Placed once more now that the items give the menu its real size.
  opened.place();
  // Opened with a key, it goes on with keys.
  if (document.activeElement === button)
    items[
      Math.max(
        0,
        choices.findIndex(({ isChosen }) => isChosen),
      )
    ]?.focus();
}

/**
 * Holds the look of the strip, its menus and the why panel together. A muted chip keeps its full
 * opacity though it is disabled, and loses the chevron, so it reads as a plain label.
 */
const LOOK = `
.lxk-chart-chip { gap: 6px; padding: 0 10px; font-size: 13px; }
.lxk-chart-key { color: var(--ds-ink-3); font-weight: 400; }
.lxk-chart-val { display: block; max-width: 180px; overflow: hidden; text-overflow: ellipsis; }
.lxk-chart-chip > .lxk-ico { color: var(--ds-ink-3); }
.lxk-chart-chip[data-muted] { opacity: 1; cursor: default; }
.lxk-chart-chip[data-muted] > .lxk-ico { display: none; }
.lxk-chart-choices { display: flex; flex-direction: column; min-width: 160px; }
.lxk-chart-choice { justify-content: space-between; font-weight: 400; text-align: inherit; }
.lxk-chart-choice[aria-checked="true"] { color: var(--ds-accent-strong); font-weight: 500; }
.lxk-chart-why { width: 340px; padding: 16px; }
.lxk-why-title { display: block; margin: 0; font-size: 15px; font-weight: 600; line-height: 1.4; }
.lxk-why-more { display: block; margin: 8px 0 0; color: var(--ds-ink-2); font-size: 13px; line-height: 1.5; }
.lxk-why-cols { display: grid; gap: 10px; margin-top: 16px; padding-top: 12px; border-top: 1px solid var(--ds-line); }
.lxk-why-label { display: block; color: var(--ds-ink-3); font-size: 13px; }
.lxk-why-row { display: grid; grid-template-columns: 1fr auto; gap: 2px 12px; font-size: 13px; }
.lxk-why-name { min-width: 0; overflow-wrap: anywhere; font-weight: 500; }
.lxk-why-role { color: var(--ds-ink-2); }
.lxk-why-role[data-role="measure"] { color: var(--ds-accent-strong); }
.lxk-why-text { grid-column: 1 / -1; color: var(--ds-ink-3); line-height: 1.45; }
`;
