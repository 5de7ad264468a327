// The style sheets of the card over the page. They come with its first opening, not with the editor.
import elementPopupCss from './element-popup.css?inline';

/** Installs the card's style sheet, once in a window. */
export const ensureElementPopupStyles = styleOnce('lx-element-popup-css', elementPopupCss);

/** Gives the function that adds a style element to the page, unless it is there. After a failure it tries again. */
export function styleOnce(id: string, css: string): () => void {
  let isDone = false;
  return () => {
    if (isDone || typeof document === 'undefined') return;
    isDone = true;
    try {
      if (document.getElementById(id)) return;
      const style = document.createElement('style');
      style.id = id;
      style.textContent = css;
      document.head.append(style);
    } catch {
      isDone = false;
    }
  };
}
