// The cards of an explainer on the generation stream: while it is made, and once it is there.
import type { ReactNode } from 'react';
import type { GenRun } from '#shared/service/generation.ts';
import { VideoResultCard } from '../generation/cards/video-result-card.tsx';
import { VideoRunCard } from '../generation/cards/video-run-card.tsx';

/** An explainer as it was asked for. */
export interface VideoRun {
  request: string | null;
  title: string | null;
  jobId: string | null;
  /** It gets a voice. */
  narration: boolean;
  startedAt: number | null;
  /** The code of the service's refusal. */
  refused: string | null;
}

export interface VideoStreamInputs {
  video: { run: VideoRun | null };
  prompt: string;
  /** What the kind offers with a finished one; "play" and "open" unless it says otherwise. */
  actions?: readonly string[];
  retry(request: string): void;
  play(path: string): void;
  openEditor(path: string): void;
  exportVideo?(path: string, title: string): void;
  insertVideo?(path: string, title: string): void;
  /** The person has chosen what comes next: the run doesn't lead them anywhere. */
  cancelLanding(): void;
}

export interface VideoStreamState {
  ended: boolean;
  stopping: boolean;
  stop(): void;
}

export function videoStreamCards(d: VideoStreamInputs): {
  renderVideoRun(row: GenRun | null, state: VideoStreamState): ReactNode;
  renderVideoResult(row: GenRun | null): ReactNode;
} {
  const { run } = d.video;
  const request = run?.request || d.prompt;
  return {
    renderVideoRun(row, { ended, stopping, stop }) {
      const startedAt = Date.parse(row?.startedAt ?? '') || run?.startedAt || null;
      return (
        <VideoRunCard
          request={request}
          row={row}
          startedAt={startedAt}
          ended={ended}
          stopping={stopping}
          title={run?.title ?? null}
          jobId={row?.id ?? run?.jobId ?? null}
          narration={run?.narration ?? true}
          refused={run?.refused ?? null}
          onStop={stop}
          onRetry={() => d.retry(request)}
        />
      );
    },
    renderVideoResult(row) {
      const path = row?.openPath ?? null;
      const title = row?.result?.title || run?.title || '';
      const leading = (act: ((path: string, title: string) => void) | undefined) =>
        act &&
        path &&
        (() => {
          d.cancelLanding();
          act(path, title);
        });
      const onNothing = () => {};
      return (
        <VideoResultCard
          result={row?.result ?? null}
          jobId={row?.id ?? run?.jobId ?? null}
          filePath={path}
          fallbackTitle={run?.title || request}
          actions={d.actions}
          onPlay={leading(d.play) || onNothing}
          onOpen={leading(d.openEditor) || onNothing}
          onExport={leading(d.exportVideo) || undefined}
          onInsert={leading(d.insertVideo) || undefined}
        />
      );
    },
  };
}
