// How large the person wants the app's texts, on this device.
import './text-size.css';

export type TextSize = 'small' | 'medium' | 'large';

export const TEXT_SIZE_KEY = 'lx_text_size';
/** On the root element, where the styles read it. */
export const TEXT_SIZE_ATTR = 'data-text-size';

/** At once. Every other value stands for "medium". */
export function applyTextSize(size: string | null | undefined): void {
  const chosen: TextSize = size === 'small' || size === 'large' ? size : 'medium';
  document.documentElement.setAttribute(TEXT_SIZE_ATTR, chosen);
  try {
    localStorage.setItem(TEXT_SIZE_KEY, chosen);
  } catch {
    // It holds until the next start.
  }
}

/** As it was chosen last; for the start. */
export function resumeTextSize(): void {
  try {
    const chosen = localStorage.getItem(TEXT_SIZE_KEY);
    if (chosen) applyTextSize(chosen);
  } catch {
    // The texts have their usual size.
  }
}
