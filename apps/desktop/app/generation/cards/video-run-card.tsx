// A video that is being made: its stages, how long it has taken, and what it looks like by now.
import { type ReactNode, useRef } from 'react';
import type { LiveDto } from '#shared/motion/explainer/live-reading.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useNow } from '../../core/kit/use-now.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { errorKey, runStages, type VideoStage } from '../../create/runs/run-stages.ts';
import { useVideoLiveBuild } from '../../create/runs/use-video-live-build.ts';
import { CardHeadline } from '../stream/headline.tsx';
import './cards.css';
import { Mark } from './thinking-canvas.tsx';

/**
 * Follows one video from request to end or failure. runStages turns the service's row into stages
 * and a fraction, and the props add what the row may not tell, such as a refusal. Together they
 * decide whether the run is over, which in turn governs the elapsed time, the stop button and how
 * the job is followed. A failure replaces stages and picture with a message and a retry button.
 */
const VideoLiveBuild = lazyNamed(() => import('./video-live-build.tsx'), 'VideoLiveBuild');

interface VideoRunCardProps {
  request: string;
  title: string | null;
  row: GenRun | null;
  jobId: string | null;
  narration: boolean;
  startedAt: number | null;
  /** The code of its failure. */
  refused?: string | null;
  ended: boolean;
  /** It was asked to stop. */
  stopping: boolean;
  onStop(): void;
  onRetry(): void;
  /** What there is of the video; without it, the service is asked about the job. */
  live?: LiveDto;
}

/**
 * Typed as a Record over VideoStage, so a new stage doesn't compile until it has a label here.
 */
export const STEP_SHORT: Readonly<Record<VideoStage, string>> = {
  script: 'genStream.video.live.stepScript',
  diagrams: 'genStream.video.live.stepPictures',
  narration: 'genStream.video.live.stepVoice',
  assemble: 'genStream.video.live.stepFinish',
};

export function VideoRunCard(props: VideoRunCardProps): ReactNode {
  const { t } = useTranslation();
  const { row, startedAt, refused, jobId } = props;
  // Keeps the last fraction between renders, for runStages to get as prev. A ref, because writing
  // state during each render would cause another one.
  const shown = useRef(0);
  const { stages, fraction, done } = runStages(row ?? {}, { narration: props.narration, prev: shown.current });
  shown.current = fraction;
  // The loose comparison lets both null and undefined mean "not refused"; any string, even an
  // empty one, counts as a failure.
  const hasFailed = refused != null || row?.state === 'error';
  // Three sources can end a run: the caller, the stages and a failure. Any one of them takes the
  // stop button away.
  const isOver = props.ended || done || hasFailed;
  const elapsed = useElapsed(startedAt, isOver);
  // The hook is called even when live is given, since hooks must run in the same order on each
  // render; a null job stands for nothing to follow.
  const followed = useVideoLiveBuild(props.live ? null : jobId, isOver);
  const live = props.live ?? followed;
  return (
    <div className="gvr" data-job={jobId ?? undefined}>
      <CardHeadline text={props.title || props.request} />
      {hasFailed ? (
        <p role="alert">{t(errorKey(refused))}</p>
      ) : (
        <>
          <ol className="gvr-stages">
            {stages.map(({ id, state, count }) => (
              <li key={id} data-state={state} aria-current={state === 'now' ? 'step' : undefined}>
                <Mark done={state === 'done'} quiet={state === 'next'} />
                {t(STEP_SHORT[id])}
                {count && <small>{`${count.done}/${count.total}`}</small>}
              </li>
            ))}
          </ol>
          <progress max={1} value={fraction} aria-label={t('aiStatus.progress')} />
        </>
      )}
      {live && !hasFailed && <VideoLiveBuild dto={live} done={done} />}
      <div className="gvr-foot">
        {startedAt !== null && <time>{clock(elapsed)}</time>}
        {hasFailed && (
          <Button look="primary" onClick={props.onRetry}>
            {t('common.retry')}
          </Button>
        )}
        {!isOver && (
          <Button look="outline" busy={props.stopping} onClick={props.onStop}>
            {t('genStream.stop')}
          </Button>
        )}
      </div>
    </div>
  );
}

/** "1:05" */
export function clock(ms: number): string {
  // Rounded to whole seconds before minutes are split off: 59,600 ms becomes 60 and reads "1:00",
  // never "0:60". Negative times read "0:00".
  const seconds = Math.max(0, Math.round(ms / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/**
 * Zero until a start is known. The difference may be negative if the start lies ahead of now;
 * clock clamps that.
 */
function useElapsed(startedAt: number | null, isOver: boolean): number {
  const now = useNow(1000, !isOver);
  return startedAt === null ? 0 : now - startedAt;
}
