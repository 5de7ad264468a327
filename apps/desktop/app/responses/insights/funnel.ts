// How many people came how far, each compared with the first.

export interface FunnelStage {
  label: string;
  value: number;
}

export interface FunnelBar extends FunnelStage {
  /** In percent of the place. */
  width: number;
  /** Of the first stage, in percent; none for that one, and for one with more. */
  step: number | null;
}

const LEAST_WIDTH = 2;

export function funnelBars(stages: readonly FunnelStage[]): FunnelBar[] {
  const top = Math.max(1, stages[0]?.value ?? 1);
  return stages.map(({ label, value }, at) => {
    const step = at === 0 ? null : Math.round((value / top) * 100);
    return {
      label,
      value,
      width: Math.max(LEAST_WIDTH, Math.round((value / top) * 100)),
      step: step === null || step > 100 ? null : step,
    };
  });
}
