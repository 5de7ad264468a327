// Where each film stands between its first source and the finished file. It outlives the screen: what was chosen and written is
// there again when somebody comes back, and the film goes on being made.
import { afterMove } from '#shared/files/drive-path.ts';
import type { NarrationMode, Storyboard, StoryboardScene } from '#shared/motion/video/storyboard.ts';
import type { VideoJobStatus, VideoPlan } from '#shared/motion/video/video-routes.ts';
import { createStore } from '../../core/store.ts';
import { setNarration } from './narration.ts';
import type { VideoSourceItem } from './sources.ts';

export interface VideoFlowState {
  step: 'sources' | 'planning' | 'storyboard' | 'making' | 'done';
  sources: readonly VideoSourceItem[];
  /** What the person wants the film to say. */
  brief: string;
  /** The brief that it began with: the conversation has that, too. */
  firstBrief: string;
  /** As it was planned. */
  plan: VideoPlan | null;
  /** As the person has changed it. */
  storyboard: Storyboard | null;
  /** The person's own words, by scene: they are kept while a scene is silent. */
  own: Readonly<Record<string, string>>;
  /** Where the film is put; empty for beside its first page. */
  folderPath: string;
  jobId: string;
  status: VideoJobStatus | null;
  /** The code of what went wrong last. */
  problem: string;
}

const NEW_FLOW: VideoFlowState = {
  step: 'sources',
  sources: [],
  brief: '',
  firstBrief: '',
  plan: null,
  storyboard: null,
  own: {},
  folderPath: '',
  jobId: '',
  status: null,
  problem: '',
};

/** By the key of the conversation, or of whatever else has opened one. */
export const videoFlows = createStore<ReadonlyMap<string, VideoFlowState>>(new Map());

/** New keys of flows by their old ones: work that began under the old key goes on. */
const moved = new Map<string, string>();

export function keyNow(key: string): string {
  return moved.get(key) ?? key;
}

export function flowOf(key: string): VideoFlowState | undefined {
  return videoFlows.get().get(keyNow(key));
}

/** Somebody has written what a film or its scenes say, and it isn't being made yet: their words are nowhere else. */
export function hasOwnWords({ step, own, brief, firstBrief }: VideoFlowState): boolean {
  const written = [...Object.values(own), brief === firstBrief ? '' : brief];
  return step !== 'making' && step !== 'done' && written.some((text) => text.trim());
}

export function holdsOwnWords(): boolean {
  return [...videoFlows.get().values()].some(hasOwnWords);
}

/** Nothing happens to a flow that was closed. */
export function changeFlow(
  key: string,
  change: Partial<VideoFlowState> | ((flow: VideoFlowState) => Partial<VideoFlowState>),
): void {
  videoFlows.update((all) => {
    const flow = all.get(keyNow(key));
    return flow
      ? new Map(all).set(keyNow(key), { ...flow, ...(typeof change === 'function' ? change(flow) : change) })
      : all;
  });
}

/** In place of one that is there. */
export function putFlow(key: string, flow: Partial<VideoFlowState> = {}): void {
  videoFlows.update((all) => new Map(all).set(key, { ...NEW_FLOW, ...flow }));
}

export function dropFlow(key: string): void {
  videoFlows.update((all) => new Map([...all].filter(([other]) => other !== keyNow(key))));
}

/** A new conversation has got its id. */
export function moveFlow(from: string, to: string): void {
  const flow = flowOf(from);
  if (!flow) return;
  dropFlow(from);
  putFlow(to, flow);
  moved.set(from, to);
}

/** An item has another path: what a film is made of is found where it lies now, and what was written for its scenes stays with them. */
export function moveFilmSources(from: string, to: string): void {
  const now = (path: string) => afterMove(path, from, to);
  const movedBoard = (board: Storyboard): Storyboard => ({
    ...board,
    sources: board.sources.map((source) => ({ ...source, path: now(source.path) })),
  });
  videoFlows.update(
    (all) =>
      new Map(
        [...all].map(([key, flow]) => [
          key,
          {
            ...flow,
            folderPath: now(flow.folderPath),
            sources: flow.sources.map((one) => ({ ...one, key: now(one.key), path: now(one.path) })),
            plan: flow.plan && { ...flow.plan, storyboard: movedBoard(flow.plan.storyboard) },
            storyboard: flow.storyboard && movedBoard(flow.storyboard),
            status: flow.status?.result
              ? { ...flow.status, result: { ...flow.status.result, path: now(flow.status.result.path) } }
              : flow.status,
          },
        ]),
      ),
  );
}

export function includeScene(key: string, sceneId: string, include: boolean): void {
  changeFlow(key, ({ storyboard }) => ({
    storyboard: storyboard && {
      ...storyboard,
      scenes: storyboard.scenes.map((scene) => (scene.id === sceneId ? { ...scene, include } : scene)),
    },
  }));
}

/** What a scene says under that mode comes back with it. */
export function chooseNarration(key: string, sceneId: string, mode: NarrationMode): void {
  changeFlow(key, ({ storyboard, plan, own }) => {
    const draft = plan?.storyboard.scenes.find(({ id }) => id === sceneId)?.narration.text;
    const texts = { notes: notesOf(plan, sceneId), draft, text: own[sceneId] };
    return { storyboard: storyboard && setNarration(storyboard, sceneId, mode, texts) };
  });
}

export function writeNarration(key: string, sceneId: string, text: string): void {
  changeFlow(key, ({ storyboard, own }) => ({
    storyboard: storyboard && setNarration(storyboard, sceneId, 'own', { text }),
    own: { ...own, [sceneId]: text },
  }));
}

/** A new plan, with what the person has changed in the one before: of the scenes that still show the same. */
export function changesKept(
  { storyboard, own }: VideoFlowState,
  plan: VideoPlan,
): Pick<VideoFlowState, 'storyboard' | 'own'> {
  if (!storyboard) return { storyboard: plan.storyboard, own: {} };
  const changed = new Map(storyboard.scenes.map((scene) => [shownIn(storyboard, scene), scene]));
  const words: Record<string, string> = {};
  const scenes = plan.storyboard.scenes.map((scene) => {
    const before = changed.get(shownIn(plan.storyboard, scene));
    if (!before) return scene;
    if (own[before.id] !== undefined) words[scene.id] = own[before.id]!;
    const { include, narration } = before;
    if (narration.mode === 'draft') return { ...scene, include };
    const text = (narration.mode === 'notes' && notesOf(plan, scene.id)) || narration.text;
    return { ...scene, include, narration: { ...narration, text } };
  });
  const { role } = storyboard.voice;
  const voice = plan.limits.voices.includes(role) ? { ...plan.storyboard.voice, role } : plan.storyboard.voice;
  return { storyboard: { ...plan.storyboard, scenes, voice }, own: words };
}

function shownIn({ sources }: Storyboard, { sourceId, visual }: StoryboardScene): string {
  return JSON.stringify([sources.find(({ id }) => id === sourceId)?.path, visual]);
}

export function chooseVoice(key: string, role: string): void {
  changeFlow(key, ({ storyboard }) => ({
    storyboard: storyboard && { ...storyboard, voice: { ...storyboard.voice, role } },
  }));
}

/** The speaker notes of the slide that a scene shows. */
export function notesOf(plan: VideoPlan | null, sceneId: string): string | undefined {
  const scene = plan?.storyboard.scenes.find(({ id }) => id === sceneId);
  if (scene?.visual.kind !== 'slide') return undefined;
  return plan?.notes[scene.sourceId]?.[scene.visual.slide] || undefined;
}
