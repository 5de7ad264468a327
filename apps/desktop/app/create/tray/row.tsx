// A run in the tray. Its one button leads to what came of it, or to where it is being made.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { GenRun } from '#shared/service/generation.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { cleanIntentSummary } from '../../generation/persistence/intent-summary.ts';
import { isGenerating, type TrayRowView, trayRowView } from './row-view.ts';

interface TrayRowProps {
  run: GenRun;
  here: boolean;
  /** It has come while the tray was open. */
  isNew: boolean;
  /** Of all rows, this is the one to open. */
  isMain: boolean;
  onOpen(): void;
  /** Missing where it can't be watched now. */
  onWatch?(): void;
  /** For a run that waits for its design: chooses one, or builds without. Missing where neither can be done now. */
  onChoose?(): void;
  onBuildNow?(): void;
  onDismiss(): void;
}

const LEAVES_MS = 200;

export function TrayRow(props: TrayRowProps): ReactNode {
  const { run, here, isNew, isMain, onOpen, onWatch, onChoose, onBuildNow, onDismiss } = props;
  const { t } = useTranslation();
  const [isLeaving, setLeaving] = useState(false);
  const view = trayRowView(run, here);
  const { line, phase, progress, sweeping } = view;
  const hasFinished = useFinished(phase === 'done', isGenerating(run));
  const status = 'text' in line ? line.text : t(line.key, line.parameters);
  const title = cleanIntentSummary(run.title ?? '') || t('genTray.untitled');
  const isAtWork = isGenerating(run);
  const opens = !isAtWork && Boolean(run.openPath) && !here;
  const isParked = phase === 'parked';
  const act = isParked ? onChoose : isAtWork ? onWatch : opens ? onOpen : undefined;
  const dismiss = () => {
    setLeaving(true);
    setTimeout(onDismiss, LEAVES_MS);
  };
  return (
    <li
      className="gtr-row"
      data-run={run.id}
      data-enter={isNew || undefined}
      data-finishing={hasFinished || undefined}
      data-leaving={isLeaving || undefined}
      data-here={here || undefined}
    >
      <button type="button" className="gtr-open" aria-disabled={!act || undefined} onClick={act}>
        <TrayTile view={view} />
        <span className="gtr-text">
          <span className="gtr-title" dir="auto">
            {title}
          </span>
          <span className="gtr-status">{status}</span>
        </span>
        {(isAtWork || hasFinished) && (
          <TrayLineBar progress={hasFinished ? 1 : progress} sweeping={sweeping} label={status} />
        )}
        {act && (
          <span className="gtr-pill" data-primary={(opens && isMain) || isParked || undefined}>
            {t(`genTray.${isParked ? 'choose' : isAtWork ? 'watch' : 'open'}`)}
          </span>
        )}
      </button>
      {isParked && onBuildNow && (
        <button type="button" className="gtr-btn gtr-btn-text gtr-also" onClick={onBuildNow}>
          {t('genTray.buildNow')}
        </button>
      )}
      <button
        type="button"
        className="gtr-x"
        aria-label={t('genTray.dismiss', { title })}
        title={t('common.dismiss')}
        onClick={dismiss}
      >
        <X size={16} aria-hidden="true" />
      </button>
    </li>
  );
}

/** Only whoever has seen it at work sees it finish. */
function useFinished(isDone: boolean, isAtWork: boolean): boolean {
  const wasAtWork = useRef(false);
  useEffect(() => {
    if (isAtWork) wasAtWork.current = true;
  }, [isAtWork]);
  return isDone && wasAtWork.current;
}

const KINDS: Readonly<Record<TrayRowView['glyph'], string>> = {
  folder: 'M3 7a2 2 0 0 1 2-2h4l2 2h8a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z',
  video: 'M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM10 9l5 3-5 3z',
  picture:
    'M5 4h14a1 1 0 0 1 1 1v14a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1zM4 17l5-5 4 4 2-2 5 4M15.5 7.5a1 1 0 1 0 0 2 1 1 0 0 0 0-2z',
  page: 'M7 3h7l5 5v12a1 1 0 0 1-1 1H7a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1zM14 3v5h5M9 13h7M9 17h5',
};

const MARKS: Readonly<Record<Exclude<TrayRowView['tone'], 'live'>, string>> = {
  done: 'M5 12.5l4.5 4.5L19 7.5',
  error: 'M12 6v7M12 17.5v.5',
  waiting: 'M7 5h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM12 5v14M5 12h14',
  cancelled: 'M6 12h12',
};

export function TrayTile({ view: { tone, sweeping, glyph } }: { view: TrayRowView }): ReactNode {
  return (
    <span className="gtr-tile" data-ring-state={tone} data-spinning={sweeping} aria-hidden="true">
      {tone === 'live' ? (
        <Drawing className="gtr-glyph-kind" path={KINDS[glyph]} />
      ) : (
        <Drawing className={tone === 'done' ? 'gtr-mark gtr-check' : 'gtr-mark'} path={MARKS[tone]} />
      )}
    </span>
  );
}

function Drawing({ className, path }: { className: string; path: string }): ReactNode {
  return (
    <svg className={className} viewBox="0 0 24 24" width={20} height={20} aria-hidden="true">
      <path d={path} pathLength={1} />
    </svg>
  );
}

interface TrayLineProps {
  progress: number | null;
  sweeping: boolean;
  label: string;
}

export function TrayLineBar({ progress, sweeping, label }: TrayLineProps): ReactNode {
  return (
    <span
      className="gtr-line"
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuetext={label}
      aria-valuenow={sweeping ? undefined : Math.round((progress ?? 0) * 100)}
      aria-label={label}
    >
      <span className="gtr-fill" style={{ transform: `scaleX(${progress ?? 0})` }} />
      {sweeping && <span className="gtr-sweep" />}
    </span>
  );
}

export function ChevronIcon({ open }: { open: boolean }): ReactNode {
  return (
    <svg
      className="gtr-chev"
      data-open={open || undefined}
      viewBox="0 0 24 24"
      width={18}
      height={18}
      aria-hidden="true"
    >
      <path d="M6 15l6-6 6 6" />
    </svg>
  );
}
