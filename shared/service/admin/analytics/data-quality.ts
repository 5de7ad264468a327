// What the service has learnt from generations. Small groups are withheld.

export interface DataQuality {
  kAnon?: { totalCaptured: number; distinctWorkspaces: number; kAnonMinWorkspaces: number };
  trend: {
    date: string;
    generations: number;
    cleanRate: number;
    repairSuccessRate: number;
    repairRate: number;
  }[];
  scorecard: {
    callId: string;
    model: string;
    promptAugHash: string;
    generations: number;
    cleanRate: number;
    repairSuccessRate: number;
  }[];
  demand: {
    cells: { subject: string; contentType: string; gradeBand: string; count: number }[];
    totalClassified: number;
  };
  editSurvival: {
    suppressed: boolean;
    generationsProbed: number;
    dpoPairsHarvested: number;
    meanSurvivalRatio: number | null;
    survivalByWindow: { afterHours: number; ratio: number }[];
    editTypeBreakdown: Record<'kept' | 'reworded' | 'moved' | 'deleted', number>;
    timeToFirstEditHistogram: { bucket: string; count: number }[];
  } | null;
  evaluations: { name: string; at: string; passed: boolean; errored: boolean; fixClass: string | null }[];
}
