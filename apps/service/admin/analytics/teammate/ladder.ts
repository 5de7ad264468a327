// Steps that people take one after the other. Each counts those who have also taken all before it.

export interface Rung<One> {
  key: string;
  label: string;
  note?: string;
  has(one: One): boolean;
  /** Whether it can be said of them. The others are left out from here. */
  isJudged?(one: One): boolean;
}

export interface Climbed {
  key: string;
  label: string;
  note: string;
  people: number;
  /** Of the step before, those of whom it can be said. */
  base: number;
  /** Of the base; null when there is nobody in it. */
  rateOfPrev: number | null;
  dropped: number;
  pending: number;
}

export function climbed<One>(all: readonly One[], rungs: readonly Rung<One>[]): Climbed[] {
  let left = all;
  return rungs.map(({ key, label, note = '', has, isJudged }) => {
    const judged = isJudged ? left.filter(isJudged) : left;
    const pending = left.length - judged.length;
    left = judged.filter(has);
    const [people, base] = [left.length, judged.length];
    return {
      key,
      label,
      note,
      people,
      base,
      rateOfPrev: base > 0 ? people / base : null,
      dropped: base - people,
      pending,
    };
  });
}

/** The key of the step at which the most are lost; empty when nobody is. */
export function biggestDropOf(steps: readonly { key: string; dropped: number }[]): string {
  const [most] = steps.toSorted((a, b) => b.dropped - a.dropped);
  return most && most.dropped > 0 ? most.key : '';
}

export const shareOf = (part: number, whole: number): number => (whole > 0 ? part / whole : 0);
