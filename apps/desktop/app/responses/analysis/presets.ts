// What people mostly want to know of answers. The first one is chosen until the person chooses or writes something.
import type { AnalysisMode } from '#shared/responses/analysis-runs.ts';

export interface AnalysisPreset {
  id: string;
  mode: AnalysisMode;
  /** The key of its name. */
  label: string;
  /** What the AI is asked for. */
  prompt: string;
}

export const ANALYSIS_PRESETS: readonly AnalysisPreset[] = [
  {
    id: 'summary',
    mode: 'general',
    label: 'analysis.preset.summary',
    prompt: 'Sum up what people have answered: what most have in common, and what stands out.',
  },
  {
    id: 'hard',
    mode: 'general',
    label: 'analysis.preset.hard',
    prompt:
      'Find what people found hard or misunderstood, with the answers that show it, and how many gave them.',
  },
  {
    id: 'next',
    mode: 'general',
    label: 'analysis.preset.next',
    prompt: 'Propose what to do next on the ground of these answers, the most useful step first.',
  },
  {
    id: 'perRespondent',
    mode: 'growth',
    label: 'publish.presetPerRespondent',
    prompt: 'Write a report for each person: what they do well, what is hard for them, and their next step.',
  },
];

/** The key of the name of a run's preset; none for a run in somebody's own words. */
export function presetLabelKey(id: string | null | undefined): string | undefined {
  return ANALYSIS_PRESETS.find((preset) => preset.id === id)?.label;
}
