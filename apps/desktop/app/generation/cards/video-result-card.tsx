// A video that is there, and what can be done with it.
import { Download, FileInput, Pencil, Play } from 'lucide-react';
import type { ReactNode } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useVideoLiveBuild } from '../../create/runs/use-video-live-build.ts';
import { CardHeadline } from '../stream/headline.tsx';
import './cards.css';
import { clock } from './video-run-card.tsx';

/**
 * Draws the card of a finished video: headline, a still when there is one to draw, a line of facts
 * and the buttons. What is missing from the result simply leaves its part out. The caller decides
 * what each button does; this code only chooses which are there and which can be pressed.
 */
export interface VideoResult {
  title?: string;
  /** How long it is. */
  seconds?: number;
  scenes?: number;
}

/**
 * Imported on demand, so this module can load without the code of the still.
 */
const ResultStill = lazyNamed(() => import('./result-still.tsx'), 'ResultStill');

/**
 * Without filePath the still is left out and both play and edit are disabled. Export and insert
 * depend on their handlers alone, not on actions or filePath.
 */
interface VideoResultCardProps {
  result: VideoResult | null;
  jobId: string | null;
  filePath: string | null;
  fallbackTitle: string;
  /** "play" and "open". */
  actions?: readonly string[];
  onPlay(): void;
  onOpen(): void;
  onExport?(): void;
  onInsert?(): void;
}

const USUAL_ACTIONS = ['play', 'open'];

export function VideoResultCard(props: VideoResultCardProps): ReactNode {
  const { t } = useTranslation();
  // The default holds only when actions is left out; an empty list hides both play and edit.
  const { result, actions = USUAL_ACTIONS, onExport, onInsert } = props;
  const watched = useVideoLiveBuild(props.jobId, true);
  // Missing and zero values become empty strings and are filtered out, so no "0:00" appears. With
  // 65 seconds, clock gets 65000 and gives "1:05".
  const facts = [
    result?.seconds ? clock(result.seconds * 1000) : '',
    result?.scenes ? t('genStream.video.scenes', { count: result.scenes }) : '',
  ].filter(Boolean);
  return (
    <div className="gvr" data-job={props.jobId ?? undefined}>
      <CardHeadline text={result?.title || props.fallbackTitle} />
      {watched && props.filePath && <ResultStill dto={watched} onPlay={props.onPlay} />}
      {facts.length > 0 && <p className="gvb-brief">{facts.join(' · ')}</p>}
      <div className="gvr-actions">
        {actions.includes('play') && (
          <Button look="primary" disabled={!props.filePath} onClick={props.onPlay}>
            <Play size={16} aria-hidden="true" />
            {t('genStream.video.play')}
          </Button>
        )}
        {actions.includes('open') && (
          <Button look="outline" disabled={!props.filePath} onClick={props.onOpen}>
            <Pencil size={16} aria-hidden="true" />
            {t('genStream.video.edit')}
          </Button>
        )}
        {onExport && (
          <Button onClick={onExport}>
            <Download size={16} aria-hidden="true" />
            {t('genStream.video.export')}
          </Button>
        )}
        {onInsert && (
          <Button onClick={onInsert}>
            <FileInput size={16} aria-hidden="true" />
            {t('genStream.video.insert')}
          </Button>
        )}
      </div>
    </div>
  );
}
