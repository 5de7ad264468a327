// Buttons that can't be pressed any more, or are gone, lose the keyboard. It stays close by.

const CONTROLS = ':is(button, input, select, textarea):not(:disabled)';

/** To be called when something is pressed; what it answers, once that is done. */
export function keepKeyboard(): () => void {
  const around: Element[] = [];
  for (let at = document.activeElement; at && at !== document.body; at = at.parentElement) around.push(at);
  const goBack = (): void => {
    const at = document.activeElement;
    // A button that has just been shut still counts as having it for a moment.
    if (at !== document.body && !at?.matches(':disabled')) return;
    for (const place of around.filter(({ isConnected }) => isConnected)) {
      const control = place.matches(CONTROLS) ? place : place.querySelector(CONTROLS);
      if (!control) continue;
      (control as HTMLElement).focus();
      return;
    }
  };
  // What is done is drawn with the next frame.
  return () => void requestAnimationFrame(() => requestAnimationFrame(goBack));
}
