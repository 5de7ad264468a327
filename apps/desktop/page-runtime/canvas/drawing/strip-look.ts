/** What the strip of an open drawing offers, and how it looks. */
import type { ConnKind } from '#shared/draw/connector.ts';
import type { ToolIcon } from '../../core/tool-kit/tool-icons.ts';

/**
 * Holds constants and a stylesheet, with no logic of its own, so a change here shows wherever the
 * strip is built. The records are keyed by kind, and the compiler thereby asks for a palette for
 * each colour kind and an icon for each connector kind. The stylesheet reacts to attributes that
 * have to be set on the elements: `data-lx-draw-fmt` on the strip shows the colour group,
 * `data-open` shows a panel, `data-up` turns it upwards and `data-lxk-armed` fades in the thumb.
 * The colours themselves arrive through the custom properties `--chip` and `--sw`.
 */
export const DRAW_STRIP_ID = 'lx-draw-strip';

/** The shapes of most diagrams; all others are in the shell's menu. */
export const DRAW_QUICK_SHAPES = [
  'round-rectangle',
  'ellipse',
  'diamond',
  'pill',
  'cylinder',
  'document',
] as const;

/**
 * A kind added here fails to compile until `DRAW_SWATCHES` has a row for it. Fill and line can be
 * 'none', while the text palette has no such entry, so letters can't be made to vanish from there.
 */
export type ColourKind = 'fill' | 'line' | 'text';
/**
 * The type rejects an unknown kind but doesn't notice a missing one, so a new `ColourKind` has to
 * be added here by hand.
 */
export const COLOUR_KINDS: readonly ColourKind[] = ['fill', 'line', 'text'];

/** Six to a row: quiet ones first, then the hues in the order of the rainbow. */
export const DRAW_SWATCHES: Readonly<Record<ColourKind, readonly string[]>> = {
  fill: [
    ...['none', '#ffffff', '#f1f3f4', '#dadce0', '#0f766e', '#202124'],
    ...['#fce4e0', '#fdebd0', '#fbf3c4', '#dff1e1', '#dceafb', '#e9e3fa'],
  ],
  line: [
    ...['none', '#bdc1c6', '#5f6368', '#202124', '#0f766e', '#8d5524'],
    ...['#c5352b', '#d9730d', '#c79a00', '#2e7d4f', '#2563c9', '#7048c6'],
  ],
  text: [
    ...['#202124', '#5f6368', '#9aa0a6', '#ffffff', '#0f766e', '#8d5524'],
    ...['#b3291f', '#b45309', '#8a6a00', '#22703f', '#1d4fa8', '#5b36ab'],
  ],
};

/**
 * Its corner lies at 19,5, where the diagonal of `arrow` ends, so the two have to move together.
 * It suits that slant alone: `elbow` and `curve` arrive level and carry heads of their own.
 */
const ARROW_HEAD = '<path d="M14 5h5v5"/>';

/**
 * In `elbow` the path runs 4,18 to 12,18, up to 12,6 and on to 20,6; its head starts at 17,3 and
 * has its tip at that same 20,6. In `curve` both meet at 19,6.
 */
export const CONN_GLYPH: Readonly<Record<ConnKind, ToolIcon>> = {
  arrow: { svg: `<path d="M5 19L19 5"/>${ARROW_HEAD}` },
  line: { svg: '<path d="M5 19L19 5"/>' },
  elbow: { svg: '<path d="M4 18h8V6h8M17 3l3 3-3 3"/>' },
  curve: { svg: '<path d="M4 18c9 0 5-12 15-12M16 3l3 3-3 3"/>' },
};

/**
 * `satisfies` checks each entry as a `ToolIcon` and still keeps the exact names, so a misspelt
 * glyph is a compile error; an annotation as `Record<string, ToolIcon>` would let it through.
 */
export const STRIP_GLYPHS = {
  picture: {
    svg: '<rect x="3" y="4" width="18" height="16" rx="2.5"/><circle cx="8.5" cy="9.5" r="1.6"/><path d="M4 18l5.5-5.5 4 4L16 14l4.5 4.5"/>',
  },
  connect: {
    svg: '<rect x="3" y="4" width="6" height="5" rx="1.2"/><rect x="15" y="15" width="6" height="5" rx="1.2"/><path d="M6 9v8.500h8M18 12V4M14 8h8"/>',
  },
  remove: { svg: '<path d="M5 7h14M10 7V4.500h4V7M7 7l.8 12.500h8.400L17 7M10.500 11v5M13.500 11v5"/>' },
  more: { svg: '<path d="M8 10l4 4 4-4"/>' },
} satisfies Record<string, ToolIcon>;

/**
 * Order matters where selectors weigh the same: the rule hiding `.lxk-draw-colours` must follow
 * the one that makes groups flex, and the connector panel's columns must follow those of
 * `[data-open]`. Groups stay `static` so that panels and thumb aren't placed against a group.
 * Pressed icons are transparent and lie above the thumb, which shows through as their background.
 * An open panel's 208px are six columns of 26, five gaps of 6, 20 of padding and 2 of border, so a
 * change to one needs the width redone. `data-up` resets `top`, or the panel would be held at both
 * ends.
 */
export const STRIP_CSS = `
.lxk-draw {
  flex-wrap: wrap;
  justify-content: center;
  max-width: calc(100vw / var(--lx-ui-zoom, 1) - 16px);
  border-radius: 12px;
  user-select: none;
  -webkit-user-select: none;
}
.lxk-draw:focus-visible { outline: none; }
.lxk-draw > .lxk-draw-group { position: static; display: flex; align-items: center; gap: 2px; }
.lxk-draw > .lxk-draw-group + .lxk-draw-group::before {
  content: "";
  width: 1px;
  height: 20px;
  margin: 0 5px;
  background: var(--ds-line-strong);
}
.lxk-draw > .lxk-draw-colours { display: none; }
.lxk-draw[data-lx-draw-fmt] > .lxk-draw-colours { display: flex; }
.lxk-draw .lxk-icon { position: relative; z-index: 1; border-radius: 8px; }
.lxk-draw .lxk-icon > svg { overflow: visible; pointer-events: none; }
[data-lx-draw-tool="round-rectangle"] > svg, [data-lx-draw-tool="document"] > svg { height: 13px; }
[data-lx-draw-tool="pill"] > svg { height: 9px; }
.lxk-draw .lxk-icon[aria-pressed="true"] { background: transparent; color: var(--ds-accent-strong); }
.lxk-draw .lxk-draw-more { width: 16px; margin-inline-start: -3px; color: var(--ds-ink-3); }
.lxk-draw .lxk-draw-done { margin-inline-start: 2px; border-radius: 8px; }

.lxk-draw-thumb {
  position: absolute;
  top: 0;
  left: 0;
  z-index: 0;
  border-radius: 8px;
  background: var(--ds-chosen);
  opacity: 0;
  pointer-events: none;
  transition: transform var(--ds-calm) var(--ds-ease), width var(--ds-calm) var(--ds-ease), top var(--ds-calm) var(--ds-ease), opacity var(--ds-quick);
}
.lxk-draw[data-lxk-armed] > .lxk-draw-thumb { opacity: 1; }

.lxk-draw-chip {
  display: block;
  width: 18px;
  height: 18px;
  border-radius: 50%;
  background: var(--chip);
  box-shadow: inset 0 0 0 1px var(--ds-line-strong);
  pointer-events: none;
}
[data-lx-draw-tool="menu:line"] > .lxk-draw-chip { background: transparent; box-shadow: inset 0 0 0 4px var(--chip), inset 0 0 0 5px var(--ds-line), 0 0 0 1px var(--ds-line); }
[data-lx-draw-tool="menu:text"] > .lxk-draw-chip {
  position: relative;
  height: 20px;
  border-radius: 0;
  background: transparent;
  box-shadow: none;
  color: var(--ds-ink);
  font-size: 14px;
  font-weight: 600;
  line-height: 14px;
  text-align: center;
}
[data-lx-draw-tool="menu:text"] > .lxk-draw-chip::after {
  content: "";
  position: absolute;
  inset: auto 0 0;
  height: 4px;
  border-radius: 2px;
  background: var(--chip);
  box-shadow: 0 0 0 1px var(--ds-line-strong);
}
.lxk-draw-chip[data-none], .lxk-draw-sw > [data-none] {
  background: linear-gradient(to top right, transparent 46%, var(--ds-danger) 46%, var(--ds-danger) 54%, transparent 54%) var(--ds-paper);
  box-shadow: inset 0 0 0 1px var(--ds-line-strong);
}

.lxk-draw-sw {
  position: absolute;
  top: calc(100% + 6px);
  left: 0;
  z-index: 2;
  display: none;
  padding: 10px;
  border: 1px solid var(--ds-line);
  border-radius: 12px;
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
}
.lxk-draw-sw[data-open] { display: grid; grid-template-columns: repeat(6, 26px); gap: 6px; width: 208px; animation: lxk-grow 140ms var(--ds-ease); }
.lxk-draw-sw[data-up] { top: auto; bottom: calc(100% + 6px); }
.lxk-draw-sw[data-for="connector"] { grid-template-columns: repeat(4, 32px); gap: 4px; width: 164px; }
.lxk-draw-sw > .lxk-draw-kind { min-height: 32px; width: 32px; }
.lxk-draw-sw > .lxk-draw-kind[aria-pressed="true"] { background: var(--ds-chosen); }
.lxk-draw-swatch {
  width: 26px;
  height: 26px;
  margin: 0;
  padding: 0;
  border: 0;
  border-radius: 50%;
  background: var(--sw);
  box-shadow: inset 0 0 0 1px var(--ds-line-strong);
  cursor: pointer;
  appearance: none;
  transition: transform var(--ds-quick) var(--ds-ease);
}
.lxk-draw-swatch:hover { transform: scale(1.12); }
.lxk-draw-swatch[aria-pressed="true"] { outline: 2px solid var(--ds-accent); outline-offset: 2px; }

@media (max-width: 620px) {
  .lxk-draw > .lxk-draw-group + .lxk-draw-group::before { display: none; }
}
@media (pointer: coarse) {
  .lxk-draw .lxk-draw-more { width: 28px; }
  .lxk-draw-sw > .lxk-draw-kind { min-height: 32px; width: 32px; }
}
`;
