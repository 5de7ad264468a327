/** How the insert menu looks: its stylesheet and its icons. */
import { strokes } from '../../core/tool-kit/tool-elements.ts';

/**
 * Goes to defineToolCss together with MENU_CSS, as insertMenuPicture does before it builds a row.
 * A row drawn without the sheet has its classes but neither its layout nor the cut-off for long
 * labels. This string names the sheet and is no class: the selectors in MENU_CSS begin with
 * lxk-im, so a change here leaves them as they are. The class names are tied to code elsewhere,
 * though. createRow in menu-sections.ts finds the line under a label by .lxk-im-sub to take it
 * away, so that name has to change in both places at once.
 */
export const MENU_STYLE = 'insert-menu';

/**
 * Taken from the keys of ICON, so a new drawing there is a valid name here at once and there is no
 * second list to keep in step. ICON may stand further down because a type is worked out before
 * anything runs. Where a value is typed as MenuIcon, 'table' compiles and 'tables' does not, and
 * taking a key out of ICON shows up as a type error at its uses. That check doesn't reach callers
 * of icon(), which takes a plain string: there a misspelt name compiles and only shows in the
 * picture that is drawn.
 */
export type MenuIcon = keyof typeof ICON;

/** A name without an icon has that of a block. */
export function icon(name: string): SVGSVGElement {
  // The cast only lets a plain string index ICON; it checks nothing at run time. An unknown name
  // gives undefined, and ?? then takes the block: icon('table') draws the table, icon('tables')
  // the block. So the entry called block has to stay, even if no row asks for it by name. The 24
  // is the field in which the paths of ICON are drawn, so a new path needs coordinates from 0 to
  // 24. ICON is a const further down: a call made while this module is still loading, before that
  // line has run, would throw.
  return strokes(ICON[name as MenuIcon] ?? ICON.block, 24, 18, 1.8);
}

/** Strokes in a field of 24 by 24. */
const ICON = {
  image:
    '<rect x="3.5" y="5" width="17" height="14" rx="2"/><circle cx="9" cy="10" r="1.6"/><path d="M4 17l5-4.5 3.5 3 3-2.5 4.5 4"/>',
  search: '<circle cx="11" cy="11" r="6"/><path d="M15.5 15.5L20 20"/>',
  diagram:
    '<rect x="8.5" y="3.5" width="7" height="5" rx="1"/><rect x="3.5" y="15.5" width="7" height="5" rx="1"/><rect x="13.5" y="15.5" width="7" height="5" rx="1"/><path d="M12 8.5V12M7 15.5V12h10v3.5"/>',
  figure: '<path d="M4 4v16h16"/><path d="M7 16c3-1 4-9 7-9 2 0 2.5 4 5 4"/>',
  chart: '<path d="M4 20h16"/><path d="M7 16.500V11M12 16.500V5M17 16.500V8.5"/>',
  table: '<rect x="3.5" y="5" width="17" height="14" rx="2"/><path d="M3.5 10h17M9.5 10v9M15 10v9"/>',
  video: '<rect x="3.5" y="5.5" width="17" height="13" rx="2"/><path d="M10.5 9.500l4 2.5-4 2.500z"/>',
  quiz: '<circle cx="12" cy="12" r="8.5"/><path d="M9.8 9.500a2.3 2.3 0 1 1 3.3 2.100c-.7.4-1.1.8-1.1 1.600M12 16v.1"/>',
  form: '<rect x="5" y="3.5" width="14" height="17" rx="2"/><path d="M8.5 8h7M8.5 12h7M8.5 16h4"/>',
  audio: '<rect x="9" y="3.5" width="6" height="10" rx="3"/><path d="M6 11a6 6 0 0 0 12 0M12 17v3.5"/>',
  simulation:
    '<circle cx="12" cy="12" r="1.5"/><ellipse cx="12" cy="12" rx="9" ry="3.8"/><ellipse cx="12" cy="12" rx="9" ry="3.8" transform="rotate(60 12 12)"/>',
  game: '<path d="M7.5 7.500h9a4.5 4.5 0 0 1 4.4 5.500l-.6 2.700a2.2 2.2 0 0 1-3.9.8L15 14.500H9l-1.4 2a2.2 2.2 0 0 1-3.9-.8L3.1 13a4.5 4.5 0 0 1 4.4-5.500zM8.5 10v2.600M7.2 11.300h2.600M15.5 11.300h.1"/>',
  block:
    '<path d="M12 3.500l7.5 4.200v8.600L12 20.500l-7.5-4.200V7.700zM4.7 7.800L12 12l7.3-4.200M12 12v8.3"/>',
  sparkle:
    '<path d="M11 4.500l1.7 4.8 4.8 1.7-4.8 1.700L11 17.500l-1.7-4.800L4.5 11l4.8-1.700zM18 15.500v4M16 17.500h4"/>',
  h1: '<path d="M4 6v12M12 6v12M4 12h8M16.5 10l2.5-1.500V18"/>',
  h2: '<path d="M3.5 6v12M11 6v12M3.5 12H11M15 10.500a2.5 2.5 0 0 1 5 0c0 2.5-5 4-5 7.500h5.3"/>',
  h3: '<path d="M3.5 6v12M11 6v12M3.5 12H11M15.3 9h4.700l-2.7 3.300a2.9 2.9 0 1 1-2.5 4.2"/>',
  bullets: '<path d="M9 6.500h11M9 12h11M9 17.500h11M4.5 6.500h.1M4.5 12h.1M4.5 17.500h.1"/>',
  numbers:
    '<path d="M10 6.500h10M10 12h10M10 17.500h10M4 5.500l1.3-.7v4.400M3.8 14.800c0-1.7 2.5-1.7 2.5 0 0 1.2-2.5 1.9-2.5 3.700h2.7"/>',
  checklist:
    '<rect x="3.5" y="4.5" width="5.5" height="5.5" rx="1"/><path d="M3.7 16l1.9 2 3.4-3.700M12.5 7.300H20M12.5 16.500H20"/>',
  quote: '<path d="M5 5v14M9.5 8H20M9.5 12H20M9.5 16h6"/>',
  divider: '<path d="M4 12h16M8 7h8M8 17h8"/>',
  code: '<path d="M8.5 8L4 12l4.5 4M15.5 8L20 12l-4.5 4M13.3 5.500l-2.6 13"/>',
  equation: '<path d="M17.5 5.500H7l5.5 6.500L7 18.500h10.5"/>',
  link: '<path d="M10 14a4 4 0 0 0 5.7 0l3-3A4 4 0 0 0 13 5.300l-1 1M14 10a4 4 0 0 0-5.7 0l-3 3A4 4 0 0 0 11 18.700l1-1"/>',
  pen: '<path d="M4 20l1-4L16.5 4.500a2.1 2.1 0 0 1 3 3L8 19zM13 20h7"/>',
  break: '<path d="M6 3.500v5h12v-5M6 20.500v-5h12v5M3.5 12h3M9 12h2.500M14 12h2.500M19 12h1.5"/>',
  contents: '<path d="M4 6.500h11M4 12h8M4 17.500h10M19 6.500h1M19 12h1M19 17.500h1"/>',
  footnote: '<path d="M4 7h9M4 12h7M4 17.500h16M17.3 6l1.7-1v6"/>',
  caption: '<rect x="5" y="4" width="14" height="10" rx="2"/><path d="M7.5 17.500h9M9.5 20.500h5"/>',
  cover: '<rect x="4.5" y="3.5" width="15" height="17" rx="2"/><path d="M4.5 10h15M8 14h8M8 17h5"/>',
  header: '<rect x="5" y="3.5" width="14" height="17" rx="2"/><path d="M8.5 7h7"/>',
  footer: '<rect x="5" y="3.5" width="14" height="17" rx="2"/><path d="M8.5 17h7"/>',
  button: '<rect x="3.5" y="7" width="17" height="10" rx="5"/><path d="M8.5 12h7"/>',
  slides: '<rect x="3.5" y="4.5" width="17" height="11" rx="2"/><path d="M12 15.500v4M8.5 19.500h7"/>',
  textBox: '<rect x="4" y="4" width="16" height="16" rx="2"/><path d="M8.5 9V8h7v1M12 8v8M10.5 16h3"/>',
  arrow: '<path d="M5 19L19 5M11 5h8v8"/>',
  line: '<path d="M5 19L19 5"/>',
  elbow: '<path d="M4.5 18.500H12V6h7M15.5 2.500L19 6l-3.5 3.500"/>',
  curve: '<path d="M4.5 18.500C13 18.500 10 7 19 7M15.5 3.500L19 7l-3.5 3.500"/>',
  field: '<rect x="3.5" y="7.5" width="17" height="9" rx="2"/><path d="M7 10.500v3"/>',
  choice:
    '<circle cx="6.5" cy="7.5" r="3"/><circle cx="6.5" cy="16.5" r="3"/><path d="M6.5 7.500h.1M12.5 7.500H20M12.5 16.500H20"/>',
  date: '<rect x="4" y="5.5" width="16" height="15" rx="2"/><path d="M4 10.500h16M8.5 3.500v4M15.5 3.500v4"/>',
  person: '<circle cx="12" cy="8.5" r="4"/><path d="M4.5 20c.8-4 3.7-5.5 7.5-5.500s6.7 1.5 7.5 5.5"/>',
  smile:
    '<circle cx="12" cy="12" r="8.5"/><path d="M8.5 14.300c1.7 2.3 5.3 2.3 7 0M9.3 9.500h.1M14.7 9.500h.1"/>',
  symbol: '<path d="M4.5 19h4.700v-2.200A6.5 6.5 0 0 1 12 4.500a6.5 6.5 0 0 1 2.8 12.300V19h4.7"/>',
  page: '<path d="M6.5 3.500H14l4.5 4.500v12.500h-12zM14 3.500V8h4.5"/>',
  more: '<rect x="4" y="4" width="6.5" height="6.5" rx="1.5"/><rect x="13.5" y="4" width="6.5" height="6.5" rx="1.5"/><rect x="4" y="13.5" width="6.5" height="6.5" rx="1.5"/><path d="M16.8 13.800v6M13.8 16.800h6"/>',
} as const;

/**
 * The list takes the free height and scrolls; its min-height of 0 lets it shrink below its
 * content, while the foot keeps its size. The :empty rules hide an empty list or foot and drop the
 * line between them, but they match only without any child, so even a space of text inside would
 * undo them. An AI row in the list is 46px from the start: 20px label, 18px description and twice
 * 4px padding, so a late description pushes nothing down. Its selector is also more specific than
 * the last rule, so a coarse pointer doesn't lower it to 44px.
 */
export const MENU_CSS = `
.lxk-im {
  display: flex;
  flex-direction: column;
  width: 320px;
  padding: 0;
  overflow: hidden;
  user-select: none;
  -webkit-user-select: none;
}
.lxk-im-list { display: block; flex: 1; min-height: 0; padding: 4px; overflow: auto; overscroll-behavior: contain; scrollbar-width: thin; }
.lxk-im-list:empty { display: none; }
.lxk-im-foot { display: block; flex: none; padding: 4px; border-top: 1px solid var(--ds-line); }
.lxk-im-foot:empty { display: none; }
.lxk-im-list:empty + .lxk-im-foot { border-top: 0; }
.lxk-im-sec { display: block; padding: 8px 8px 4px; color: var(--ds-ink-3); font-size: 13px; font-weight: 500; line-height: 18px; }
.lxk-im-row {
  display: flex;
  align-items: center;
  gap: 10px;
  width: 100%;
  min-height: 36px;
  margin: 0;
  padding: 4px 8px 4px 4px;
  border: 0;
  border-radius: var(--ds-radius-s);
  background: transparent;
  text-align: inherit;
  cursor: pointer;
}
.lxk-im-row:dir(rtl) { padding: 4px 4px 4px 8px; }
/* A description has its room before it comes. */
.lxk-im-list > .lxk-im-row[data-ai] { min-height: 46px; }
.lxk-im-row[data-active] { background: var(--ds-chosen); }
.lxk-im-row[data-active]:active { background: var(--ds-pressed); }
.lxk-im-row[aria-disabled="true"] { opacity: 0.55; }
.lxk-im-tile {
  display: grid;
  flex: none;
  place-items: center;
  width: 28px;
  height: 28px;
  border-radius: var(--ds-radius-s);
  color: var(--ds-ink-2);
  overflow: hidden;
}
.lxk-im-row[data-ai] > .lxk-im-tile { background: var(--ds-accent-soft); color: var(--ds-accent-strong); }
.lxk-im-tile > img { display: block; width: 28px; height: 28px; object-fit: cover; }
.lxk-im-text { display: block; flex: 1; min-width: 0; }
.lxk-im-label { display: block; overflow: hidden; font-size: 14px; line-height: 20px; text-overflow: ellipsis; white-space: nowrap; }
.lxk-im-sub { display: block; overflow: hidden; color: var(--ds-ink-3); font-size: 13px; line-height: 18px; text-overflow: ellipsis; white-space: nowrap; }
.lxk-im-row[data-active] .lxk-im-sub { color: var(--ds-ink-2); }
.lxk-im-sub[data-fresh] { animation: lxk-im-come var(--ds-calm) ease-out; }
.lxk-im-finding, .lxk-im-sugg-wait {
  display: flex;
  align-items: center;
  gap: 10px;
  min-height: 36px;
  padding: 4px 8px 4px 14px;
  color: var(--ds-ink-3);
  font-size: 13px;
}
.lxk-im-sugg .lxk-im-label { white-space: normal; max-height: 60px; }
.lxk-im-sugg-wait { min-height: 46px; }
.lxk-im-finding-dot {
  display: block;
  flex: none;
  width: 8px;
  height: 8px;
  border-radius: 50%;
  background: var(--ds-accent);
  animation: lxk-im-beat 1200ms ease-in-out infinite;
}
.lxk-im-finding-dot[data-none] { background: var(--ds-ink-3); animation: none; }
.lxk-im-ask { cursor: text; }
.lxk-im-ask-who { font-size: 13px; font-weight: 600; }
.lxk-im-ask .lxk-im-tile { display: flex; gap: 6px; align-items: center; width: auto; padding: 0 8px 0 6px; }
.lxk-im-ask-input {
  display: block;
  flex: 1;
  width: 0;
  min-width: 0;
  height: 28px;
  padding: 0;
  border: 0;
  outline: none;
  background: transparent;
  font-size: 14px;
  user-select: text;
  -webkit-user-select: text;
}
.lxk-im-ask-input:focus-visible { outline: none; }
.lxk-im-ask:focus-within { background: var(--ds-paper); box-shadow: inset 0 0 0 1.5px var(--ds-accent); }
.lxk-im-ask-go { display: block; flex: none; padding: 2px 6px; border-radius: var(--ds-radius-s); color: var(--ds-ink-3); cursor: pointer; }
.lxk-im-ask-go:hover { background: var(--ds-hover); color: var(--ds-ink); }
.lxk-im-says { position: absolute; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%); white-space: nowrap; }
.lxk-im-picture { width: 100%; padding: 4px; pointer-events: none; }
.lxk-im-picture .lxk-im-row { animation: lxk-im-come var(--ds-slow) ease-out calc(120ms + var(--lxk-i) * 70ms) backwards; }
@keyframes lxk-im-come { from { opacity: 0; } }
@keyframes lxk-im-beat { 50% { opacity: 0.3; } }
@media (pointer: coarse) { .lxk-im-row { min-height: 44px; } }
`;
