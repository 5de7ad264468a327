// Counts the quiet modals that are open on this page. The count stands on the root element, where styles read it.

const COUNT_ATTRIBUTE = 'data-quiet-modal';

/** Counts one more open modal. Gives the function that takes it back, once. */
export function holdQuietModal(): () => void {
  if (typeof document === 'undefined') return () => {};
  const root = document.documentElement;
  root.setAttribute(COUNT_ATTRIBUTE, String(Number(root.getAttribute(COUNT_ATTRIBUTE) ?? 0) + 1));
  let held = true;
  return () => {
    if (!held) return;
    held = false;
    const left = Number(root.getAttribute(COUNT_ATTRIBUTE) ?? 1) - 1;
    if (left > 0) root.setAttribute(COUNT_ATTRIBUTE, String(left));
    else root.removeAttribute(COUNT_ATTRIBUTE);
  };
}
