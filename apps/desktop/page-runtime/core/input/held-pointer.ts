/**
 * A drag may leave the frame: over the shell's bars, over another window. The frame goes on hearing the pointer only when it
 * has asked for it, and without that it would miss the release.
 */

export function notePointer({ pointerId, pointerType }: PointerEvent): void {
  pressed = pointerType === 'touch' ? null : pointerId;
}

/** Until the release. From now on all events of the mouse are the body's. */
export function holdPointer(): void {
  try {
    if (pressed !== null) document.body.setPointerCapture(pressed);
  } catch {
    // The button is up already.
  }
}

let pressed: number | null = null;
