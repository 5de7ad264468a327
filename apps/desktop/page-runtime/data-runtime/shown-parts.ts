/**
 * Shows and hides the elements that ask for it by `data-lx-show`, which names a value such as "_status.contactSaved". The
 * page's own attributes stay as they are: a style of the runtime's own does it, so nothing of it can be saved.
 */
import { SHOW_ATTR } from '#shared/documents/form-markup.ts';

let sheet: CSSStyleSheet | null = null;

export function showParts(valueAt: (path: string) => unknown): void {
  const paths = new Set(
    [...document.querySelectorAll(`[${SHOW_ATTR}]`)].map((el) => el.getAttribute(SHOW_ATTR)!),
  );
  if (!sheet) {
    if (!paths.size) return;
    sheet = new CSSStyleSheet();
    document.adoptedStyleSheets.push(sheet);
  }
  const rules = [...paths].map((path) => {
    const isNot = path.startsWith('!');
    const isShown = Boolean(valueAt(isNot ? path.slice(1) : path)) !== isNot;
    const selector = `[${SHOW_ATTR}="${CSS.escape(path)}"]`;
    return isShown ? `${selector}[hidden]{display:block!important}` : `${selector}{display:none!important}`;
  });
  sheet.replaceSync(rules.join('\n'));
}
