// How many people came how far, as bars that are compared with the first one.

export interface FunnelStage {
  label: string;
  value: number;
}

export interface FunnelBar extends FunnelStage {
  /** In percent of the place. */
  width: number;
  /** Of the stage before, in percent; none for the first, and for one with more than that. */
  step: number | null;
}

const LEAST_WIDTH = 2;

export function funnelBars(stages: readonly FunnelStage[]): FunnelBar[] {
  const top = Math.max(1, stages[0]?.value ?? 1);
  return stages.map(({ label, value }, at) => {
    const before = stages[at - 1]?.value;
    const step = before === undefined ? null : before > 0 ? Math.round((value / before) * 100) : 0;
    return {
      ...{ label, value, width: Math.max(LEAST_WIDTH, Math.round((value / top) * 100)) },
      step: step === null || step > 100 ? null : step,
    };
  });
}
