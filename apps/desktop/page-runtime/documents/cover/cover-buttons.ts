/** The buttons on the chip at a cover and on the bar with which its picture is framed. */
import { h, strokes } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';

/**
 * The action name picks the label, the icon and the class, so a new action needs a text under that
 * name and, if it should have an icon, an entry in ICONS.
 */
export function actionButton(action: string, run: () => void, { isOnBar = false } = {}): HTMLButtonElement {
  defineToolCss('doc-cover', LOOK);
  const label = tr(`toolDialogs.docCover.${action}`);
  const icon = ICONS[action];
  const button = h('button', action === 'done' ? 'lxk-cover-done' : 'lxk-cover-act');
  button.type = 'button';
  button.dataset.action = action;
  button.title = label;
  // On the bar a button with an icon has no visible words, so its name has to come from here.
  button.setAttribute('aria-label', label);
  if (icon) button.append(isOnBar ? strokes(icon, 24, 15, 2) : strokes(icon, 24, 14, 1.8));
  // Words are left out only when there is an icon and the button is on the bar. "done" has no icon
  // and therefore shows its label there too.
  if (icon && isOnBar) button.setAttribute('data-icon', '');
  else button.append(h('span', '', label));
  // The caret and what is selected stay where they are.
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', (event) => {
    // The click ends here, so listeners further up the document don't take it as a click on the
    // page.
    event.stopPropagation();
    run();
  });
  return button;
}

const PICTURE = '<rect x="3" y="5" width="18" height="14" rx="2"/><path d="M3 16l5-5 5 5 3-3 5 4"/>';
/**
 * Inner SVG markup drawn on a grid of 24, the size passed to strokes above.
 */
const ICONS: Readonly<Record<string, string>> = {
  add: PICTURE,
  change: PICTURE,
  frame: '<path d="M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3M18 9l3 3-3 3"/>',
  fold: '<path d="M5 19L19 5M19 12V5h-7"/>',
  smaller: '<path d="M5 12h14"/>',
  larger: '<path d="M5 12h14M12 5v14"/>',
};

/**
 * The framing layer lies one step below the chip and bar, so their buttons stay within reach. It
 * turns off touch gestures so that a drag moves the picture instead of scrolling, and coarse
 * pointers get buttons 44 high.
 */
const LOOK = `
.lxk-cover {
  position: fixed;
  z-index: 2147483601;
  display: flex;
  gap: 2px;
  padding: 2px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-1);
}
.lxk-cover-act, .lxk-cover-done {
  display: inline-flex;
  align-items: center;
  gap: 6px;
  min-height: 28px;
  padding: 0 10px;
  border: 0;
  border-radius: var(--ds-radius-s);
  background: none;
  color: inherit;
  font: inherit;
  font-size: 13px;
  font-weight: 500;
  cursor: pointer;
}
.lxk-cover-act:hover { background: var(--ds-hover); }
.lxk-cover-done { background: var(--ds-accent); color: var(--ds-on-accent); }
.lxk-cover-layer { position: fixed; z-index: 2147483600; display: block; cursor: grab; touch-action: none; box-shadow: inset 0 0 0 2px #ffffffb3; }
.lxk-cover-layer:active { cursor: grabbing; }
@media (pointer: coarse) { .lxk-cover-act, .lxk-cover-done { min-height: 44px; } }
`;
