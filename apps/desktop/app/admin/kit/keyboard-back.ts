// Buttons that can't be pressed any more, or are gone, lose the keyboard. It stays close by: on the next control, or in a list that
// takes the focus itself (`tabIndex={-1}`), where another press of Enter does nothing to the next row.

const CONTROLS = ':is(button, input, select, textarea):not(:disabled), ul[tabindex="-1"]';

/** To be called when something is pressed; what it answers, once that is done. */
export function keepKeyboard(): () => void {
  const around: Element[] = [];
  for (let at = document.activeElement; at && at !== document.body; at = at.parentElement) around.push(at);
  const goBack = (): void => {
    const at = document.activeElement;
    // A button that has just been shut still counts as having it for a moment.
    if (at !== document.body && !at?.matches(':disabled')) return;
    for (const place of around.filter(({ isConnected }) => isConnected)) {
      // What has left a list still stands there while somebody points at it.
      const controls = [place, ...place.querySelectorAll(CONTROLS)];
      const control = controls.find((one) => one.matches(CONTROLS) && !one.closest('[inert]'));
      if (!control) continue;
      (control as HTMLElement).focus();
      return;
    }
  };
  // What is done is drawn with the next frame.
  return () => void requestAnimationFrame(() => requestAnimationFrame(goBack));
}
