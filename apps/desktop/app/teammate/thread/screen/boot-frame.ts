// A page may draw the screen's outline before the screen's code has come. Once the screen stands, the outline goes.

export const FRAME = 'tm-boot';
/** The field of the outline's place into which somebody may have begun to type. */
const FIELD = 'tsm-in';
const LATEST_MS = 120;

/** Whoever typed into the outline goes on in the screen's own field. */
export function dismissBootFrame(): void {
  const frame = frameHere();
  if (!frame || frame.getAttribute('data-leaving') === '1') return;
  frame.setAttribute('data-leaving', '1');
  const remove = (): void => {
    if (!frame.isConnected) return;
    const { activeElement: focused, body } = document;
    const wasTyping = !focused || focused === body || frame.contains(focused);
    frame.remove();
    if (wasTyping) document.getElementById(FIELD)?.focus();
  };
  requestAnimationFrame(() => requestAnimationFrame(remove));
  // A hidden window draws no pictures.
  setTimeout(remove, LATEST_MS);
}

function frameHere(): HTMLElement | null {
  try {
    return document.getElementById(FRAME);
  } catch {
    return null;
  }
}
