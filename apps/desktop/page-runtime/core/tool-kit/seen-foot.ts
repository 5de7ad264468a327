/** Where the page ends for the person, in pixels of the frame: below that, the shell's tools lie over it. */
export function seenFoot(): number {
  const reserved = getComputedStyle(document.documentElement).getPropertyValue('--lx-stage-reserve-b');
  return innerHeight - (Number.parseFloat(reserved) || 0);
}
