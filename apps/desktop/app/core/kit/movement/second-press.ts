// Many people click twice where once is enough. The second press then lands on the screen that the first one opened, and
// would select words there, up to the whole screen.

/** Lets the second press of a double click select text only where the first one fell. Gives what ends it. */
export function installSecondPress(): () => void {
  let first: EventTarget | null = null;
  const onPress = (event: MouseEvent): void => {
    if (event.detail < 2) first = event.target;
    else if (event.target !== first) event.preventDefault();
  };
  addEventListener('mousedown', onPress, true);
  return () => removeEventListener('mousedown', onPress, true);
}
