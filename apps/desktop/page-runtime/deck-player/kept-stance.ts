/** Key frames for a box that is mirrored or turned: it stays so while it grows and turns. */
export function keepStance(frames: Keyframe[], el: Element): Keyframe[] {
  const own = getComputedStyle(el);
  const [across = 1, down = across] = own.scale === 'none' ? [] : own.scale.split(' ').map(Number);
  const angle = own.rotate === 'none' ? 0 : parseFloat(own.rotate);
  if (across === 1 && down === 1 && !angle) return frames;
  return frames.map((frame) => {
    const [x = 1, y = x] = String(frame.scale ?? 1)
      .split(' ')
      .map(Number);
    return {
      ...frame,
      ...(frame.scale !== undefined && { scale: `${x * across} ${y * down}` }),
      ...(frame.rotate !== undefined && { rotate: `${parseFloat(String(frame.rotate)) + angle}deg` }),
    };
  });
}
