// Somebody's files become a film: each step, and the whole way to play through.
import { type ReactNode, useEffect, useId } from 'react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { putFlow, type VideoFlowState } from '../chat/video/flow-state.ts';
import type { VideoHost } from '../chat/video/flow-steps.ts';
import { VideoKindChoice } from '../chat/video/kind-choice.tsx';
import { workspaceSource } from '../chat/video/sources.ts';
import { VideoFlow } from '../chat/video/video-flow.tsx';
import { pause } from '../core/pause.ts';
import type { PickableFolder } from '../create/pages/pickable-pages.ts';
import { KitRow } from './kit-row.tsx';
import { SAMPLE_PLAN, sampleVideoApi } from './sample-video.ts';

/**
 * Used by the sample API and by the choice of kind, so the whole run keeps one pace.
 */
const PACE_MS = 1200;

/**
 * The name is what follows the last slash: `w/Boats/Knots.html` gives `Knots.html`. Without a
 * slash `lastIndexOf` returns -1, and the whole path is the name. `updatedAt` is the length of the
 * path, 18 here, so it is the same on each load.
 */
const file = (path: string, pageKind?: string): TreeNode => ({
  type: 'file',
  name: path.slice(path.lastIndexOf('/') + 1),
  path,
  updatedAt: path.length,
  pageKind,
});
/**
 * `w/Boats/Knots.html` is also the source the first flow starts from, so rename it in both places.
 * The picture has no `pageKind`.
 */
const FOLDERS: PickableFolder[] = [
  {
    name: 'Spring fair',
    tree: [
      { type: 'folder', name: 'Plan', children: [file('w/Spring fair/Plan/index.html', 'slides')] },
      file('w/Spring fair/letter-to-the-helpers.html', 'doc'),
      file('w/Spring fair/costs.html', 'sheet'),
    ],
  },
  { name: 'Boats', tree: [file('w/Boats/Knots.html', 'page'), file('w/Boats/media/img-2041.png')] },
];
const HOST: VideoHost = {
  workspaceId: 'kit',
  api: sampleVideoApi(PACE_MS),
  // Gives a new id on each call, so things brought in twice don't share one.
  bring: async () => ({ id: crypto.randomUUID() }),
};
/**
 * The storyboard is the very object inside the plan, not a copy, so the two can't drift apart.
 */
const PLANNED = { step: 'storyboard', plan: SAMPLE_PLAN, storyboard: SAMPLE_PLAN.storyboard } as const;
/**
 * The id equals the `jobId` in the flow that uses it. Progress stands at 2 of 7.
 */
const RUNNING = { id: 'kit', state: 'running', progress: { stage: 'speaking', done: 2, total: 7 } } as const;
const RESULT = { path: 'w/Fair.mp4', seconds: 48.6, bytes: 3_240_000, title: 'Spring fair' };
/**
 * Each entry is a partial state that starts the flow at one step. The refusal is the planned state
 * with a problem added, so its scenes stay the same.
 */
const FLOWS: [name: string, flow: Partial<VideoFlowState>][] = [
  ['From the first file to the film', { sources: [workspaceSource('w/Boats/Knots.html')] }],
  ['Its scenes', PLANNED],
  ['A refusal', { ...PLANNED, problem: 'video_busy' }],
  ['While it is made', { step: 'making', jobId: 'kit', status: RUNNING }],
  ['The film', { step: 'done', jobId: 'kit', status: { id: 'kit', state: 'done', result: RESULT } }],
];

export function VideoPieces(): ReactNode {
  return (
    <>
      <KitRow name="Which kind">
        <VideoKindChoice recommended="slides" onPick={() => pause(PACE_MS)} />
      </KitRow>
      {FLOWS.map(([name, flow]) => (
        <Flow key={name} name={name} flow={flow} />
      ))}
    </>
  );
}

function Flow({ name, flow }: { name: string; flow: Partial<VideoFlowState> }): ReactNode {
  // Gives each flow on the page its own key, so several can stand side by side without overwriting
  // one another's state.
  const key = useId();
  // Runs after the first render, so `VideoFlow` is drawn once before the state is put. What
  // `putFlow` returns becomes the cleanup. `flow` comes from a module constant; an object made
  // during rendering would put the starting state again each time and undo progress.
  useEffect(() => putFlow(key, flow), [key, flow]);
  return (
    <KitRow name={name}>
      <div style={{ maxWidth: 720, width: '100%' }}>
        <VideoFlow flowKey={key} host={HOST} folders={FOLDERS} />
      </div>
    </KitRow>
  );
}
