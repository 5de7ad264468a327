/** The one panel under the strip of an open drawing: it shows the colours of a button, or the kinds of lines. */
import { CONN_KINDS } from '#shared/draw/connector.ts';
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { tkCss } from '../../core/tool-kit/tool-styles.ts';
import { CONN_GLYPH, type ColourKind, DRAW_SWATCHES } from './strip-look.ts';

/**
 * The value is the id that a press hands on. The strip's click listener reads it from the nearest
 * button: ids beginning with `menu:` open the panel, and all others, such as the `set:fill:…` of a
 * swatch, go to `run`.
 */
export const TOOL_ATTR = 'data-lx-draw-tool';
export const FORMAT_ATTR = 'data-lx-draw-format';
export const CONN_ATTR = 'data-lx-draw-conn';

export function toggleConnKinds(strip: HTMLElement, button: HTMLElement): void {
  const panel = panelOf(strip);
  // Closing comes first on purpose. A second press on the same button finds the panel open for
  // 'connector' and stops here, so it only closes; a panel open for a colour is closed and then
  // filled anew with the lines.
  if (closeDrawPanel(strip) === 'connector' || !panel) return;
  const current = strip.getAttribute(CONN_ATTR) ?? 'arrow';
  fill(panel, 'connector', tr('toolDialogs.draw.connector'));
  for (const kind of CONN_KINDS) {
    const name = tr(`toolDialogs.draw.conn.${kind}`);
    const choice = tkButton({
      kind: 'icon',
      size: 'sm',
      icon: CONN_GLYPH[kind],
      ariaLabel: name,
      title: name,
      pressed: kind === current,
    });
    choice.classList.add('lxk-draw-kind');
    choice.setAttribute(TOOL_ATTR, `set:conn:${kind}`);
    panel.append(choice);
  }
  open(panel, button, 82);
}

export function toggleSwatches(strip: HTMLElement, kind: ColourKind, button: HTMLElement): void {
  const panel = panelOf(strip);
  if (closeDrawPanel(strip) === kind || !panel) return;
  // Compared in lower case, so that a stored `#FFAA00` still marks the swatch `#ffaa00` as
  // pressed.
  const current = shownColours(strip)[kind]?.toLowerCase() ?? '';
  fill(panel, kind, button.getAttribute('aria-label') ?? '');
  for (const colour of DRAW_SWATCHES[kind]) {
    const swatch = h('button', 'lxk-draw-swatch');
    swatch.type = 'button';
    swatch.setAttribute(TOOL_ATTR, `set:${kind}:${colour}`);
    swatch.title = colour === 'none' ? tr('toolDialogs.draw.none') : colour;
    swatch.setAttribute('aria-label', swatch.title);
    swatch.setAttribute('aria-pressed', String(colour.toLowerCase() === current));
    if (colour === 'none') swatch.setAttribute('data-none', '');
    else tkCss(swatch, { '--sw': colour });
    panel.append(swatch);
  }
  open(panel, button, 104);
}

/** Answers what the panel was open for, or null. */
export function closeDrawPanel(strip: HTMLElement): string | null {
  const panel = panelOf(strip);
  if (!panel?.hasAttribute('data-open')) return null;
  panel.removeAttribute('data-open');
  for (const button of strip.querySelectorAll('[aria-expanded="true"]')) {
    button.setAttribute('aria-expanded', 'false');
  }
  // `data-for` outlives the closing, and only `data-open` tells whether the panel is open. That
  // lets both toggles learn what they have just closed.
  return panel.getAttribute('data-for');
}

function panelOf(strip: HTMLElement): HTMLElement | null {
  return strip.querySelector('.lxk-draw-sw');
}

/**
 * A missing attribute, broken JSON or the text `null` all count as no colours, so the panel still
 * opens, only without a known current colour.
 */
function shownColours(strip: HTMLElement): Partial<Record<ColourKind, string>> {
  try {
    return JSON.parse(strip.getAttribute(FORMAT_ATTR) ?? '{}') ?? {};
  } catch {
    return {};
  }
}

function fill(panel: HTMLElement, subject: string, name: string): void {
  panel.replaceChildren();
  panel.setAttribute('data-for', subject);
  panel.setAttribute('aria-label', name);
}

/** Under its button; where the window ends, above it and no further to the right. */
function open(panel: HTMLElement, button: HTMLElement, halfWidth: number): void {
  // Centred under the button: one at 100 that is 32 wide gives 100 + 16 - 82 = 34 for the lines.
  // One at 20 would give -46 and is held at 0.
  const left = Math.max(0, button.offsetLeft + button.offsetWidth / 2 - halfWidth);
  tkCss(panel, { left: `${left}px` });
  panel.removeAttribute('data-up');
  // Opened before it is measured, since an element that isn't displayed has no `offsetParent` and
  // no size.
  panel.setAttribute('data-open', '');
  button.setAttribute('aria-expanded', 'true');
  const strip = (panel.offsetParent ?? panel).getBoundingClientRect();
  // Offsets ignore transforms while the rectangle includes them, so their ratio is the scale: 170
  // drawn for 340 laid out is 0.5.
  const scale = strip.width / ((panel.offsetParent as HTMLElement | null)?.offsetWidth || strip.width || 1);
  panel.toggleAttribute('data-up', strip.bottom + (panel.offsetHeight + 12) * scale > innerHeight);
  // `beyond` is in window pixels and `left` in the strip's own, hence the division. With a scale
  // of 0.5, 8 pixels too many move the panel 16 to the left.
  const beyond = strip.left + (left + panel.offsetWidth + 8) * scale - innerWidth;
  if (beyond > 0) tkCss(panel, { left: `${left - beyond / scale}px` });
}
