/** Forms whose fields stand in a grid of 24 columns. On a narrow page each has a row to itself. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { FORM_GRID_ATTR } from '../form-markup.ts';

const STYLE_ID = 'veska-rune-form-grid-style';

const CSS_TEXT = `
[${FORM_GRID_ATTR}] { display: grid; grid-template-columns: repeat(24, minmax(0, 1fr)); grid-auto-rows: minmax(28px, auto); gap: 10px; }
@media (max-width: 750px) {
  [${FORM_GRID_ATTR}] { grid-template-columns: minmax(0, 1fr); }
  [${FORM_GRID_ATTR}] > * { grid-column: 1 / -1 !important; }
}
`;

/** Once for each page, and only for one that has such a form. Pages are stored without it. */
export function ensureFormGridStyle(): void {
  if (document.getElementById(STYLE_ID) || !document.querySelector(`[${FORM_GRID_ATTR}]`)) return;
  const style = document.createElement('style');
  style.id = STYLE_ID;
  style.setAttribute(OVERLAY_ATTR, 'form-grid');
  style.textContent = CSS_TEXT;
  document.head.append(style);
}
