// Where versions stand on the time scrubber: by their time, and spread apart where they were taken close together.
export interface ScrubberPoint {
  id: string;
  /** Milliseconds since 1970. */
  at: number;
  /** 0 is the oldest version, 1 the newest. */
  pos: number;
  /** The first version of its calendar day. */
  dayStart: boolean;
}

export function scrubberLayout(
  versions: readonly { id: string; createdAt: number | string }[],
  timeWeight = 0.6,
): ScrubberPoint[] {
  const timed = versions
    .map(({ id, createdAt }) => ({ id, at: timeOf(createdAt) }))
    .filter(({ at }) => Number.isFinite(at))
    .sort((a, b) => a.at - b.at);
  const oldest = timed[0]?.at ?? 0;
  const span = Math.max(1, (timed.at(-1)?.at ?? 0) - oldest);
  return timed.map(({ id, at }, place) => ({
    id,
    at,
    pos:
      timed.length === 1
        ? 1
        : (timeWeight * (at - oldest)) / span + ((1 - timeWeight) * place) / (timed.length - 1),
    dayStart: place === 0 || dayOf(at) !== dayOf(timed[place - 1]!.at),
  }));
}

/** The point `step` places on from the selected one; with none selected, the nearest end. Stops at both ends. */
export function stepPoint(
  points: readonly ScrubberPoint[],
  selected: string | null,
  step: 1 | -1,
): ScrubberPoint | undefined {
  const place = points.findIndex(({ id }) => id === selected);
  if (place === -1) return step > 0 ? points[0] : points.at(-1);
  return points[Math.min(points.length - 1, Math.max(0, place + step))];
}

export function timeOf(createdAt: number | string): number {
  return typeof createdAt === 'number' ? createdAt : Date.parse(createdAt);
}

function dayOf(time: number): string {
  return new Date(time).toDateString();
}
