// A picture that somebody has turned or mirrored. Browsers leave it the room that it would take upright, so its margins say what it
// takes as it stands.

export interface Turn {
  /** Clockwise, around its middle. */
  degrees: number;
  /** Left is right. */
  isMirrored: boolean;
  /** The top is below. */
  isUpsideDown: boolean;
}

/** Null for a picture that stands straight. */
export function turnOf(turn: Turn): Turn | null {
  const degrees = ((turn.degrees % 360) + 360) % 360;
  const isStraight = Math.min(degrees, 360 - degrees) < 0.1;
  if (isStraight && !turn.isMirrored && !turn.isUpsideDown) return null;
  return { ...turn, degrees: isStraight ? 0 : degrees };
}

/** Declarations that turn it, and never let it be wider than its column. The size is that of the upright picture; 0 isn't known. */
export function turnedCss(
  { width, height }: { width: number; height: number },
  { degrees, isMirrored, isUpsideDown }: Turn,
): string[] {
  const turns = [
    degrees && `rotate(${round(degrees)}deg)`,
    (isMirrored || isUpsideDown) && `scale(${isMirrored ? -1 : 1},${isUpsideDown ? -1 : 1})`,
  ];
  const transform = `transform:${turns.filter(Boolean).join(' ')}`;
  if (!degrees || !width || !height) return ['max-width:100%', transform];
  const angle = (degrees * Math.PI) / 180;
  const [across, down] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [wide, high] = [width * across + height * down, width * down + height * across];
  /** Shrinks with the picture. */
  const margin = (size: number) => {
    const [pixels, share] = [round(size / 2), round((size / 2 / wide) * 100)];
    return pixels ? `${pixels < 0 ? 'max' : 'min'}(${pixels}px,${share}%)` : '0';
  };
  return [
    `max-width:${round((width / wide) * 100)}%`,
    `margin:${margin(high - height)} ${margin(wide - width)}`,
    transform,
  ];
}

function round(value: number): number {
  return Number(value.toFixed(2)) || 0;
}
