// A wave that stands for a sound. It is decoration: the same words always give the same one.
import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { firstHash } from '#shared/text/content-hash.ts';

const BARS = 56;

/** Heights from 14 to 64. */
export function wavePattern(seed: string, count = BARS): number[] {
  let state = firstHash(seed) >>> 0;
  return Array.from({ length: count }, (_, at) => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    const random = ((state >>> 0) % 1000) / 1000;
    const envelope = 0.55 + 0.45 * Math.sin((at / count) * Math.PI * 3.2 + 0.6) ** 2;
    return Math.round(14 + random * 50 * envelope);
  });
}

export function Wave({ seed, isMoving = false }: { seed: string; isMoving?: boolean }): ReactNode {
  const bars = useMemo(() => wavePattern(seed), [seed]);
  return (
    <div className="au-wave" data-moving={isMoving || undefined} aria-hidden="true">
      {bars.map((height, at) => (
        <span key={at} style={{ '--height': height / 64, '--at': at } as CSSProperties} />
      ))}
    </div>
  );
}
