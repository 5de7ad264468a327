// The roads on which something is made: their steps, and what the name step offers next.
import type { KindFlow } from '../../core/kinds/kinds.ts';

export interface FlowStep {
  id: 'name' | 'design' | 'create' | 'intake' | 'build';
  optional?: boolean;
}

export interface FlowProfile {
  /** "steps": the person goes through them one by one. */
  runner: 'steps' | 'stream';
  /** What comes out: "page", "images", "video" or "audio". */
  format: string;
  steps: readonly FlowStep[];
}

export interface SequencerContext {
  name?: string;
  /** Null: the person wants no design. */
  kit?: unknown;
}

export interface NameAction {
  id: 'design' | 'skip-design' | 'create';
  primary: boolean;
}

const ASKED: readonly FlowStep[] = [{ id: 'intake' }, { id: 'build' }];
const DESIGNED: readonly FlowStep[] = [{ id: 'intake' }, { id: 'design', optional: true }, { id: 'build' }];
const BY_HAND: readonly FlowStep[] = [{ id: 'name' }, { id: 'design' }, { id: 'create' }];
const stream = (format: string, steps: readonly FlowStep[]): FlowProfile => ({
  runner: 'stream',
  format,
  steps,
});

/** Every kind that can be made has one. */
export const FLOW_PROFILES: Readonly<Record<string, FlowProfile> & Record<KindFlow, FlowProfile>> = {
  'video-ai': stream('video', ASKED),
  'audio-ai': stream('audio', ASKED),
  'infographic-ai': stream('images', ASKED),
  'image-ai': stream('images', ASKED),
  'ai-customize': stream('page', [{ id: 'build' }]),
  'ai-edit-page': stream('page', ASKED),
  'ai-folder-edit': stream('page', ASKED),
  'ai-feed': stream('page', DESIGNED),
  'deck-ai': stream('page', DESIGNED),
  'doc-ai': stream('page', DESIGNED),
  'sheet-ai': stream('page', ASKED),
  'webpage-ai': stream('page', DESIGNED),
  'form-ai': stream('page', DESIGNED),
  'ai-create': stream('page', DESIGNED),
  'doc-template': { runner: 'steps', format: 'page', steps: BY_HAND },
  'deck-template': { runner: 'steps', format: 'page', steps: BY_HAND },
};

/** Only the person can press "Create". */
export function stepAnswered({ id }: FlowStep, { name, kit }: SequencerContext): boolean {
  if (id === 'name') return Boolean(name);
  if (id === 'design') return kit !== undefined;
  return id !== 'create';
}

export function nameActions({ steps }: FlowProfile, context: SequencerContext): NameAction[] {
  const after = steps.findIndex(({ id }) => id === 'name') + 1;
  const design = steps.slice(after).find(({ id }) => id === 'design');
  if (!design || stepAnswered(design, context)) return [{ id: 'create', primary: true }];
  if (!design.optional) return [{ id: 'design', primary: true }];
  return [
    { id: 'design', primary: false },
    { id: 'skip-design', primary: true },
  ];
}
