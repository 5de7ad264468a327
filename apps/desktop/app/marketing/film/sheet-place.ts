// Where the film's sheet grows from.

type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/** The transform that lays the frame over its thumbnail, at that one's height. Null when either can't be seen. */
export function fromThumb(frame: Box, thumb: Box): string | null {
  const isLaidOut = [frame, thumb].every(({ width, height }) => width > 0 && height > 0);
  if (!isLaidOut || thumb.top + thumb.height < 0 || thumb.top > window.innerHeight) return null;
  const scale = thumb.height / frame.height;
  const x = thumb.left + thumb.width / 2 - frame.left - (frame.width * scale) / 2;
  const y = thumb.top + thumb.height / 2 - frame.top - (frame.height * scale) / 2;
  return `translate3d(${x}px, ${y}px, 0) scale(${scale})`;
}
