// An observation as a person types it, and as it is sent.
import type { Direction, NewObservation, ObservationType, Strength } from '#shared/service/growth/kelvora.ts';

export interface ObservationDraft {
  title: string;
  description: string;
  source: string;
  type: ObservationType;
  /** Empty until it is chosen: nobody else can say it. */
  direction: Direction | '';
  strength: Strength;
  /** One on each line. */
  limits: string;
}

export const NO_OBSERVATION: ObservationDraft = {
  title: '',
  description: '',
  source: '',
  type: 'OTHER',
  direction: '',
  strength: 'WEAK',
  limits: '',
};

/** Without them it says nothing, in the order of the form. */
export const REQUIRED = ['title', 'source', 'direction'] as const;
export type Required = (typeof REQUIRED)[number];

export function missingIn(draft: ObservationDraft): Required[] {
  return REQUIRED.filter((field) => !draft[field].trim());
}

/** What it is recorded for. */
export interface RecordedFor {
  assumptionId?: string;
  experimentId?: string;
}

/** Only for a draft that misses nothing. */
export function observationOf(
  draft: ObservationDraft,
  { assumptionId, experimentId }: RecordedFor,
): NewObservation {
  return {
    title: draft.title.trim(),
    description: draft.description.trim(),
    source: draft.source.trim(),
    type: draft.type,
    direction: draft.direction as Direction,
    strength: draft.strength,
    limitations: draft.limits.split('\n').flatMap((line) => line.trim() || []),
    ...(assumptionId && { assumptionId }),
    ...(experimentId && { experimentId }),
  };
}
