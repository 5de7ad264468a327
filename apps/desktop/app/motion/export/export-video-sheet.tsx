// The sheet on which an explainer becomes a video: its shape, how far it is, and what can be done with the file. Closing it
// stops nothing; whoever opens it again finds the export where it is.
import { Film } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { formatBytes as sizeWords } from '../../drive/viewer/probe-file.ts';
import { waitForDownloadLocation } from '../../exports/download-location.ts';
import {
  EXPORT_SHEET_CSS,
  ExportResult,
  type ExportShape,
  ExportShapeChoice,
  shapeNameKey,
} from '../../generation/cards/export-sheet.tsx';
import {
  canShareFiles,
  downloadCaptions,
  downloadExport,
  fitsMessenger,
  revealDownload,
  shareExport,
} from './download.ts';
import { type ExportView, exportErrorKey, isFinishing, isOver, secondsLeft } from './export-view.ts';
import { useExplainerPoster } from './poster.ts';
import { useMotionExport } from './use-motion-export.ts';
import './export-video.css';

interface ExportVideoSheetProps {
  filePath: string;
  title: string;
  onClose(): void;
}

const log = createLogger('motion-export');

/** Short films are mostly watched without sound. */
export function defaultCaptions(shape: string): 'on' | 'off' {
  return shape === 'short' ? 'on' : 'off';
}

/**
 * What is drawn follows from view.stage: the choices while idle, Progress while a run is under
 * way, the file's buttons once done, and a notice after a failure or a stop. Unmounting makes this
 * window stop following, but sends no cancel. The job's id stays in the kept record, and the next
 * sheet for the same path resumes from it.
 */
export function ExportVideoSheet({ filePath, title, onClose }: ExportVideoSheetProps): ReactNode {
  const { t } = useTranslation();
  // A kept export is picked up in an effect, so the first render is still idle even when there is
  // a run to resume.
  const { view, choice, start, stop, reset } = useMotionExport(filePath);
  // This is the shape for the next run. useExportVideo keys the sheet by filePath, so another
  // explainer starts again from landscape.
  const [shape, setShape] = useState<ExportShape>('landscape');
  // Null means the switch hasn't been touched, and the default then follows the shape: picking
  // short turns captions on, going back to landscape turns them off. Once touched, the person's
  // choice survives a change of shape.
  const [captions, setCaptions] = useState<'on' | 'off' | null>(null);
  // Shared by download, share and subtitles, and it also disables the button that resets, so the
  // finished view isn't taken away while one of them runs.
  const [isBusy, setBusy] = useState(false);
  // After the start the run's own shape counts, not the local one. A resumed portrait run has
  // choice.shape "portrait" while the local state has begun again at "landscape".
  const shown = (view.stage === 'idle' ? shape : choice?.shape) ?? shape;
  // The still comes in two shapes, so a short film gets the portrait one.
  const poster = useExplainerPoster(filePath, shown === 'landscape' ? 'landscape' : 'portrait');
  // Covers starting, queued and running. Idle has to be ruled out by itself because isOver is
  // false for it too. An end told of once is still under way here, as it changes pending and not
  // stage.
  const isUnderWay = view.stage !== 'idle' && !isOver(view);
  const withCaptions = captions ?? defaultCaptions(shape);

  // Runs one action on the finished file at a time and does nothing without a download address.
  // `failed` is the key of the words to show, `word` goes into the log.
  async function act(run: (address: string) => Promise<void>, failed: string, word: string): Promise<void> {
    if (isBusy || !view.downloadUrl) return;
    setBusy(true);
    try {
      await run(view.downloadUrl);
    } catch (error) {
      // Dismissing the system's share dialog rejects with AbortError, which is a choice and no
      // failure. The finally block still runs and frees the buttons.
      if ((error as Error).name === 'AbortError') return;
      log.warn(`${word} failed`, (error as { status?: number }).status ?? 0);
      showToast(t(failed), { kind: 'error' });
    } finally {
      setBusy(false);
    }
  }
  const download = async (address: string) => {
    // A fast download must not be missed.
    const reported = waitForDownloadLocation();
    const { fileName, bytes } = await downloadExport(address);
    // act awaits this as well, so the buttons stay busy until the place is told.
    const place = await reported;
    // An empty folder name falls back too, hence || and not ??.
    const folder = place?.folderName || t('toolbar.downloadsFolder');
    const message = t('motionExport.downloaded', { name: fileName, size: sizeWords(bytes), folder });
    // The assertion on place holds because the toast offers this action just when place.filePath
    // is set.
    const reveal = () =>
      revealDownload(place!.filePath).catch(() => showToast(t('toolbar.folderNotShown'), { kind: 'error' }));
    showToast(message, {
      kind: 'success',
      durationMs: 6000,
      ...(place?.filePath && { action: { label: t('toolbar.showInFolder'), onClick: () => void reveal() } }),
    });
  };
  const subtitles = async (address: string) => {
    const { fileName } = await downloadCaptions(address, 'srt');
    const message = t('motionExport.subtitlesDownloaded', { name: fileName });
    showToast(message, { kind: 'success', durationMs: 5000 });
  };

  return (
    <QuietDialog title={title} onClose={onClose} width={480} testId="export-video">
      <style>{EXPORT_SHEET_CSS}</style>
      <div className="mxv">
        <div className="mxv-still" data-shape={shown}>
          {poster ? <img src={poster} alt="" /> : <Film size={28} aria-hidden="true" />}
        </div>
        {view.stage === 'idle' && (
          <>
            <ExportShapeChoice shape={shape} onChoose={setShape} />
            <div className="mxv-row">
              <span>{t('motionExport.captions')}</span>
              <Switch
                isOn={withCaptions === 'on'}
                label={t('motionExport.captions')}
                testId="export-captions"
                onChange={(isOn) => setCaptions(isOn ? 'on' : 'off')}
              />
            </div>
            <Button look="primary" testId="export-start" onClick={() => start(shape, withCaptions)}>
              {t('motionExport.start')}
            </Button>
          </>
        )}
        {isUnderWay && <Progress view={view} onStop={stop} />}
        {view.stage === 'done' && (
          <>
            <ExportResult
              name={`${title} · ${t(shapeNameKey(shown))}`}
              size={sizeWords(view.bytes)}
              busy={isBusy}
              onDownload={() => void act(download, 'motionExport.downloadFailed', 'download')}
              {...(canShareFiles() && {
                // The property is left out altogether where files can't be shared, instead of
                // being passed as a handler that fails.
                onShare: () =>
                  void act((address) => shareExport(address, title), 'motionExport.shareFailed', 'share'),
              })}
              onSubtitles={() => void act(subtitles, 'motionExport.downloadFailed', 'subtitles download')}
            />
            {fitsMessenger(view.bytes ?? 0) && <p className="mxv-note">{t('motionExport.fitsMessenger')}</p>}
          </>
        )}
        {(view.stage === 'failed' || view.stage === 'cancelled') && (
          <p className="mxv-note" role="alert">
            {t(view.stage === 'failed' ? exportErrorKey(view.code) : 'motionExport.stopped')}
          </p>
        )}
        {isOver(view) && (
          <Button look="outline" testId="export-again" disabled={isBusy} onClick={reset}>
            {t(view.stage === 'done' ? 'motionExport.another' : 'common.retry')}
          </Button>
        )}
      </div>
    </QuietDialog>
  );
}

interface ProgressProps {
  view: ExportView;
  /**
   * Resolves to false when the request didn't get through.
   */
  onStop(): Promise<boolean>;
}

function Progress({ view, onStop }: ProgressProps): ReactNode {
  const { t } = useTranslation();
  const [isStopping, setStopping] = useState(false);
  const [now, setNow] = useState(Date.now);
  // The view changes when a reading arrives, and a lost reading leaves it as it was. This tick
  // lets the remaining time go on falling in between.
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  const left = secondsLeft(view, now);
  // Drawing stops at 90, encoding shows 93 and saving 97, so 100 is left for the end.
  const percent = Math.round(view.fraction * 100);
  // Finishing is asked first. Whatever is neither finishing nor drawing, a queued job included, is
  // shown as starting.
  const stage = isFinishing(view) ? 'finishing' : view.phase === 'frames' ? 'drawing' : 'starting';
  return (
    <div className="mxv-progress">
      <div
        className="mxv-bar"
        role="progressbar"
        aria-label={t(`motionExport.${stage}`)}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
      >
        <span style={{ inlineSize: `${percent}%` }} />
      </div>
      <div className="mxv-row">
        <span>
          {t(`motionExport.${stage}`)}
          {left !== null && <small>{leftWords(left, t)}</small>}
        </span>
        <Button
          busy={isStopping}
          testId="export-stop"
          onClick={async () => {
            setStopping(true);
            // After a request that got through, the button stays busy until the end is read and
            // Progress disappears. After a failed one it can be pressed again. A stop before there
            // is a job id also counts as got through, and is sent once the id is known.
            setStopping(await onStop());
          }}
        >
          {t('motionExport.stop')}
        </Button>
      </div>
      <p className="mxv-note">{t('motionExport.goesOn')}</p>
    </div>
  );
}

/**
 * Minutes are rounded up: 55 stays 55 seconds, 60 is 1 minute and 65 is already 2.
 */
function leftWords(seconds: number, t: ReturnType<typeof useTranslation>['t']): string {
  return seconds < 60
    ? t('motionExport.secondsLeft', { count: seconds })
    : t('motionExport.minutesLeft', { count: Math.ceil(seconds / 60) });
}
