// The explainer that the generation stream shows, joined to what the shell can do with it.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { confirmStopGeneration } from '../../../create/intake/confirm-stop.ts';
import { videoStreamCards } from '../../../motion/stream-cards.tsx';
import { exportExplainer, insertExplainer } from '../../explainers/explainer-doors.ts';
import { createFlow, type StreamRun } from '../flow/flow-state.ts';
import { openEditor, openNow } from '../result-landing.ts';
import { shownVideo, stopVideo } from './video-run.ts';
import { watchedRun } from './watched-run.ts';

/** By their kinds, for the stream's column. */
export function useVideoCards(run: StreamRun | null): Record<string, ReactNode> {
  const video = useStore(shownVideo);
  // Both stores are read before the early return, so the hooks run in the same order whether or
  // not a video is shown.
  const done = useStore(createFlow, (flow) => flow.done);
  if (run?.kind !== 'video' || !video) return {};
  const cards = videoStreamCards({
    video: { run: video },
    prompt: run.prompt,
    // Looked up at the click, because each try puts a new `again` with its own count into the
    // store.
    retry: () => watchedRun.get()?.again(),
    play: () => void openNow(),
    openEditor: () => void openEditor(),
    exportVideo: exportExplainer,
    insertVideo: (path, title) => insertExplainer(path, title, 'stream'),
    cancelLanding: () => createFlow.get().videoRun?.cancelLanding(),
  });
  // A failed end falls through to the run card below, which then gets `ended` as true.
  if (done && !done.failed) return { video: cards.renderVideoResult(video.row) };
  const { stopping } = video;
  return {
    video: cards.renderVideoRun(video.row, { ended: done !== null, stopping, stop: () => void askToStop() }),
  };
}

/** It may be finished before the person has answered. */
async function askToStop(): Promise<void> {
  // Aborted as soon as the flow has a `done`, so that the question learns through its signal that
  // the run has ended meanwhile.
  const over = new AbortController();
  const end = createFlow.subscribe(() => createFlow.get().done && over.abort());
  const isSure = await confirmStopGeneration(translateStandalone, { kind: 'video', signal: over.signal });
  // Unsubscribes once there is an answer; otherwise each question would leave a listener on the
  // flow.
  end();
  if (isSure) stopVideo();
}
