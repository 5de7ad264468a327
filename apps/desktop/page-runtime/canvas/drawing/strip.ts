/**
 * The strip of tools beside an open drawing: shapes, lines, a picture, and the colours of what is picked. What its buttons
 * do is decided by whoever builds it.
 */
import { CONN_KINDS, type ConnKind } from '#shared/draw/connector.ts';
import { shapeById } from '#shared/draw/shapes.ts';
import { h, tkBar, tkButton, tkIcon } from '../../core/tool-kit/tool-elements.ts';
import type { ToolIcon } from '../../core/tool-kit/tool-icons.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import type { DrawFormat } from '../lines/shape-boxes.ts';
import {
  COLOUR_KINDS,
  CONN_GLYPH,
  type ColourKind,
  DRAW_QUICK_SHAPES,
  DRAW_STRIP_ID,
  STRIP_CSS,
  STRIP_GLYPHS,
} from './strip-look.ts';
import {
  CONN_ATTR,
  closeDrawPanel,
  FORMAT_ATTR,
  TOOL_ATTR,
  toggleConnKinds,
  toggleSwatches,
} from './strip-panels.ts';

export interface DrawStripParts {
  /**
   * For null the button is left without a drawing; its name is still there as label and title.
   */
  shapeGlyph(shapeId: string): SVGSVGElement | null;
  /** Lines can be found for the person. */
  canConnect: boolean;
  /**
   * Gets each pressed id except the `menu:` ones, which the strip handles itself. The panel is
   * already closed by then.
   */
  run(toolId: string): void;
}

/**
 * Builds the strip once with all its buttons. Later changes go through `setDrawFormat`,
 * `setDrawConnKind` and `setDrawStripTool`, which find the buttons again by their tool id, so an
 * id changed here must be changed there too.
 */
export function buildDrawStrip({ shapeGlyph, canConnect, run }: DrawStripParts): HTMLElement {
  defineToolCss('draw-strip', STRIP_CSS);
  const strip = tkBar('draw-strip', tr('toolDialogs.draw.strip'));
  strip.id = DRAW_STRIP_ID;
  strip.classList.add('lxk-draw');
  // It takes the keys while nothing is written in the drawing.
  strip.tabIndex = -1;
  strip.append(
    h('div', 'lxk-draw-thumb'),
    group(
      tool('select', tr('toolDialogs.draw.select'), 'pointer', false),
      ...DRAW_QUICK_SHAPES.map((id) => shapeTool(id, shapeGlyph(id))),
    ),
    group(
      tool('connector', tr('toolDialogs.draw.connector'), CONN_GLYPH.arrow, false),
      moreLines(),
      tool('image', tr('toolDialogs.draw.image'), STRIP_GLYPHS.picture),
      ...(canConnect ? [tool('auto-connect', tr('toolDialogs.draw.autoConnect'), STRIP_GLYPHS.connect)] : []),
    ),
    colourGroup(),
    group(doneButton()),
    panel(),
  );
  // Keeps the focus where it is, so that a press on the strip doesn't end the writing in a label.
  strip.addEventListener('mousedown', (event) => event.preventDefault());
  strip.addEventListener('click', (event) => {
    // A press can land on the icon or the colour chip inside a button, so the button is looked for
    // from there upwards. One listener also serves the choices that the panel gets later.
    const button = (event.target as Element).closest<HTMLElement>(`[${TOOL_ATTR}]`);
    const id = button?.getAttribute(TOOL_ATTR);
    if (!button || !id) return;
    // Has to be tested before the general `menu:` case, which would take 'connector' for a kind of
    // colour.
    if (id === 'menu:connector') toggleConnKinds(strip, button);
    else if (id.startsWith('menu:')) toggleSwatches(strip, id.slice('menu:'.length) as ColourKind, button);
    else {
      closeDrawPanel(strip);
      run(id);
    }
  });
  // Starts with nothing picked, which hides the colour buttons.
  setDrawFormat(strip, null);
  return strip;
}

/** Shows the colours of what is picked; null when nothing is. */
export function setDrawFormat(strip: HTMLElement, format: DrawFormat | null): void {
  // An open panel marks the colour of what was picked before, so it is closed rather than kept.
  closeDrawPanel(strip);
  strip.toggleAttribute('data-lx-draw-fmt', format !== null);
  const shown: DrawFormat = {};
  for (const kind of COLOUR_KINDS) {
    const colour = format?.[kind];
    if (colour) shown[kind] = colour;
    const button = strip.querySelector<HTMLElement>(`[${TOOL_ATTR}="menu:${kind}"]`);
    const chip = button?.querySelector<HTMLElement>('.lxk-draw-chip');
    if (!button || !chip) continue;
    // The text 'none' counts as a colour here: the button stays, with an empty chip. Only a kind
    // that the format doesn't have hides its button.
    button.hidden = !colour;
    chip.toggleAttribute('data-none', colour === 'none');
    tkCss(chip, { '--chip': !colour || colour === 'none' ? NO_COLOUR : colour });
  }
  strip.setAttribute(FORMAT_ATTR, JSON.stringify(shown));
  // Buttons that come or go can move the others, so the thumb is measured again behind the active
  // tool.
  const active = strip.getAttribute(ACTIVE_ATTR);
  if (active) setDrawStripTool(strip, active);
}

/** Shows the kind of line that is drawn next, or that is picked. */
export function setDrawConnKind(strip: HTMLElement, kind: ConnKind): void {
  strip.setAttribute(CONN_ATTR, kind);
  strip.querySelector(`[${TOOL_ATTR}="connector"]`)?.replaceChildren(tkIcon(CONN_GLYPH[kind], 18, 2.1));
}

/** Shows a tool as the active one; the thumb slides behind it. */
export function setDrawStripTool(strip: HTMLElement, toolId: string): void {
  strip.setAttribute(ACTIVE_ATTR, toolId);
  let active: HTMLElement | null = null;
  for (const button of strip.querySelectorAll<HTMLElement>(`[${TOOL_ATTR}]`)) {
    const id = button.getAttribute(TOOL_ATTR)!;
    // These only act, open a panel or belong to it. Without this line, a colour or kind marked as
    // pressed in the panel would lose its mark as soon as a tool is shown as active.
    if (/^(?:delete|done|auto-connect|image|menu:.*|set:.*)$/.test(id)) continue;
    button.setAttribute('aria-pressed', String(id === toolId));
    if (id === toolId) active = button;
  }
  const thumb = strip.querySelector<HTMLElement>('.lxk-draw-thumb');
  if (!thumb) return;
  // No such button, or one that isn't laid out and has a width of 0, gives the thumb no place.
  // Dropping the mark makes the next placing count as a first one.
  if (!active?.offsetWidth) {
    strip.removeAttribute(ARMED_ATTR);
    return;
  }
  const isFirst = !strip.hasAttribute(ARMED_ATTR);
  // The first placing jumps, as there is no earlier place to slide from.
  if (isFirst) tkCss(thumb, { transition: 'none' });
  tkCss(thumb, {
    top: `${active.offsetTop}px`,
    width: `${active.offsetWidth}px`,
    height: `${active.offsetHeight}px`,
    transform: `translateX(${active.offsetLeft}px)`,
  });
  strip.setAttribute(ARMED_ATTR, '');
  if (!isFirst) return;
  // Reading the box makes the browser apply the new place while the transition is still off.
  // Otherwise both changes would be taken together and the thumb would slide in.
  thumb.getBoundingClientRect();
  tkCss(thumb, { transition: null });
}

/** Above the drawing where there is room, else below it, in the middle and never beyond the window. */
export function placeDrawStrip(strip: HTMLElement, canvas: DOMRect): void {
  const drawn = toolSize(strip);
  // The fixed sizes stand in while the strip has not been laid out and measures 0.
  const [width, height] = [drawn.width || 340, drawn.height || 46];
  // A strip 46 high needs the drawing to begin below 62. With the drawing at 100 it stands at 100
  // - 46 - 8 = 46.
  const isAbove = canvas.top > height + 16;
  // Below, the window's end has the last word: in a window 800 high, a drawing that ends at 780
  // gives the smaller of 788 and 746, and the strip then lies over the drawing.
  const top = isAbove ? canvas.top - height - 8 : Math.min(canvas.bottom + 8, innerHeight - height - 8);
  const middle = canvas.left + canvas.width / 2 - width / 2;
  // The outer `max` wins, so in a window narrower than the strip the left end stays in view.
  const left = Math.max(8, Math.min(middle, innerWidth - width - 8));
  tkCss(strip, {
    top: `${Math.round(top)}px`,
    left: `${Math.round(left)}px`,
    '--lxk-origin': isAbove ? '50% 100%' : '50% 0',
  });
}

/**
 * Remembers the tool id, so that `setDrawFormat` can place the thumb again without being told the
 * tool.
 */
const ACTIVE_ATTR = 'data-lx-draw-active';
/**
 * There while the thumb has a place; the next move then slides.
 */
const ARMED_ATTR = 'data-lxk-armed';
/**
 * Fills the chip for 'none' as well, since that is no CSS colour.
 */
const NO_COLOUR = '#5f6368';

function group(...buttons: HTMLElement[]): HTMLElement {
  const el = h('div', 'lxk-draw-group');
  el.append(...buttons);
  return el;
}

/** `pressed` is left out for what only acts. */
function tool(id: string, name: string, icon?: ToolIcon, pressed?: boolean): HTMLButtonElement {
  const button = tkButton({
    kind: 'icon',
    ariaLabel: name,
    title: name,
    ...(icon && { icon }),
    ...(pressed !== undefined && { pressed }),
  });
  button.setAttribute(TOOL_ATTR, id);
  return button;
}

function shapeTool(id: string, glyph: SVGSVGElement | null): HTMLElement {
  const button = tool(id, shapeById(id)?.label ?? id, undefined, false);
  if (glyph) button.append(glyph);
  return button;
}

/**
 * `aria-expanded` starts as false here and on the colour buttons. Opening the panel sets it to
 * true, and `closeDrawPanel` finds the button by that value.
 */
function moreLines(): HTMLElement {
  const button = tool('menu:connector', tr('toolDialogs.draw.lines'), STRIP_GLYPHS.more);
  button.classList.add('lxk-draw-more');
  button.setAttribute('aria-expanded', 'false');
  return button;
}

function colourGroup(): HTMLElement {
  const colours = COLOUR_KINDS.map((kind) => {
    const button = tool(`menu:${kind}`, tr(`toolDialogs.draw.${kind}`));
    button.setAttribute('aria-expanded', 'false');
    button.append(h('span', 'lxk-draw-chip', kind === 'text' ? 'A' : ''));
    return button;
  });
  const all = group(...colours, tool('delete', tr('toolDialogs.draw.delete'), STRIP_GLYPHS.remove));
  all.classList.add('lxk-draw-colours');
  return all;
}

function doneButton(): HTMLElement {
  const button = tkButton({ kind: 'primary', label: tr('toolDialogs.draw.done') });
  button.classList.add('lxk-draw-done');
  button.setAttribute(TOOL_ATTR, 'done');
  return button;
}

/**
 * Empty until a toggle fills it. It has to be inside the strip: it is looked up there by its
 * class, and presses on its choices reach the strip's listener.
 */
function panel(): HTMLElement {
  const el = h('div', 'lxk-draw-sw');
  el.setAttribute('role', 'group');
  return el;
}

/** A kind of line by its name; anything else is an arrow. */
export function connKindNamed(name: string): ConnKind {
  return CONN_KINDS.find((kind) => kind === name) ?? 'arrow';
}
