/** A still picture of the insert menu, for a card that tells of it. */
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { createRows } from './create-rows.ts';
import { MENU_CSS, MENU_STYLE } from './look.ts';
import { createRowElement, sectionTitle } from './rows.ts';

export function insertMenuPicture(overlayKind: string): { el: HTMLElement; rows: HTMLElement[] } {
  defineToolCss(MENU_STYLE, MENU_CSS);
  const el = tkRoot('lxk-im-picture', overlayKind);
  el.setAttribute('aria-hidden', 'true');
  // Hiding it from screen readers stops neither focus nor clicks; inert does.
  el.inert = true;
  const all = createRows('');
  const rows = PICTURE_ROWS.flatMap((label, index) => {
    const row = all.find((each) => each.label === label);
    // A label that createRows doesn't offer is left out, so the picture can have fewer rows than
    // PICTURE_ROWS.
    if (!row) return [];
    const shown = createRowElement(row);
    shown.setAttribute('data-ai', '');
    // MENU_CSS turns this into the delay: index 0 starts at 120ms, index 3 at 120 + 3 * 70 =
    // 330ms.
    tkCss(shown, { '--lxk-i': index });
    return [shown];
  });
  el.append(sectionTitle('create'), ...rows);
  return { el, rows };
}

/**
 * Must match the label of a create row exactly; their order is the order in the picture.
 */
const PICTURE_ROWS = ['drawImage', 'chart', 'quiz', 'findPhoto'];
