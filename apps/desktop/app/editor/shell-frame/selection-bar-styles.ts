// The look of the bar that stands at a selection. It is installed once, when the first such bar is shown.

const STYLE_ID = 'lx-selection-bar-css';

let installed = false;

export function ensureSelectionBarStyles(): void {
  if (installed || typeof document === 'undefined') return;
  installed = true;
  try {
    if (document.getElementById(STYLE_ID)) return;
    const style = document.createElement('style');
    style.id = STYLE_ID;
    style.textContent = SELECTION_BAR_CSS;
    document.head.append(style);
  } catch {
    // The next bar tries again.
    installed = false;
  }
}

const SELECTION_BAR_CSS = `
.lx-selection-bar {
  display: flex;
  align-items: center;
  gap: 2px;
  padding: 3px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
}
.lx-selection-bar > button {
  min-width: var(--ds-control);
  min-height: var(--ds-control);
  border: 0;
  border-radius: var(--ds-radius-s);
  background: transparent;
  color: var(--ds-ink-2);
  cursor: pointer;
}
.lx-selection-bar > button:hover { background: var(--ds-hover); color: var(--ds-ink); }
.lx-selection-bar > button[aria-pressed="true"] { background: var(--ds-chosen); color: var(--ds-accent-strong); }`;
