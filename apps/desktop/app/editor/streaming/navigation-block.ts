// Links, buttons and forms of a page that is only watched do nothing.

/** Answers the function that lets them work again. */
export function blockFrameNavigation(doc: Document): () => void {
  const stopPress = (event: Event) => {
    const target = event.target as Node | null;
    const el = target?.nodeType === Node.ELEMENT_NODE ? (target as Element) : target?.parentElement;
    if (!el?.closest('a, area, button, [role="link"]')) return;
    event.preventDefault();
    event.stopPropagation();
  };
  const stopSubmit = (event: Event) => event.preventDefault();
  doc.addEventListener('click', stopPress, true);
  doc.addEventListener('submit', stopSubmit, true);
  return () => {
    doc.removeEventListener('click', stopPress, true);
    doc.removeEventListener('submit', stopSubmit, true);
  };
}
