// The bar's style sheet. It comes with the first bar, and a newer one takes the place of an older one's.
import css from './editor-bar.css?inline';

const STYLE_ID = 'lx-editor-bar-css';

let isInstalled = false;

export function ensureEditorBarStyles(): void {
  if (isInstalled || typeof document === 'undefined') return;
  isInstalled = true;
  try {
    const there = document.getElementById(STYLE_ID);
    const style = there ?? document.createElement('style');
    style.id = STYLE_ID;
    if (style.textContent !== css) style.textContent = css;
    if (!there) document.head.append(style);
  } catch {
    // The next bar tries again.
    isInstalled = false;
  }
}
