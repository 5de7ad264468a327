// A card in the corner with what Vyr makes for the person while they do something else, and what has come of it.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { isInside } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { useTrayDock } from './dock.ts';
import { useFocusSurfaceHeld, useModalOpen } from './modal-watch.ts';
import { ChevronIcon, TrayLineBar, TrayRow } from './row.tsx';
import { isGenerating, trayPhase, trayProgress } from './row-view.ts';
import './tray.css';

interface GenTrayProps {
  /** The newest first; the tray is there only when there are any. */
  runs: readonly GenRun[];
  /** The page or file on screen. */
  herePath: string | null;
  /** Something else is on screen that the list would lie over. */
  isInTheWay?: boolean;
  onOpen(run: GenRun): void;
  onWatch?(run: GenRun): void;
  /** Of a run that waits for a design. */
  onChoose?(run: GenRun): void;
  onBuildNow?(run: GenRun): void;
  onDismiss(runs: readonly GenRun[]): void;
}

export function GenTray(props: GenTrayProps): ReactNode {
  const { runs, herePath, isInTheWay = false, onOpen, onWatch, onChoose, onBuildNow, onDismiss } = props;
  const { t } = useTranslation();
  const card = useRef<HTMLElement>(null);
  // What has ended is told by the heading.
  const [isOpen, setOpen] = useState(herePath === null && !isInTheWay && runs.some((run) => !hasEnded(run)));
  // Whoever is at a page, or talks with Vyr, has asked for no list over that.
  useEffect(() => {
    if (herePath || isInTheWay) setOpen(false);
  }, [herePath, isInTheWay]);
  const isModal = useModalOpen(card);
  const isAside = useFocusSurfaceHeld() || isModal;
  const known = useKnown(runs);
  useTrayDock(card, herePath !== null);
  useSeenRuns(runs, herePath, onDismiss);
  const working = runs.filter(isGenerating);
  const ended = runs.filter(hasEnded);
  const main = runs.find((run) => !isGenerating(run) && run.openPath && !isHere(run, herePath));
  const heading = headingOf(runs, t);
  const tellsNothing = !isOpen && runs.every((run) => hasEnded(run) && isHere(run, herePath));
  return (
    <section
      ref={card}
      className="gtr"
      hidden={tellsNothing}
      aria-label={t('genTray.label')}
      data-collapsed={!isOpen || undefined}
      data-over-page={herePath !== null || undefined}
      data-stepped-back={isAside || undefined}
      data-toast-avoid=""
      data-testid="gen-tray"
    >
      <header className="gtr-head">
        <h2 className="gtr-heading" role="status">
          {heading}
        </h2>
        <span className="gtr-mini">
          {!isOpen && working[0] && (
            <TrayLineBar
              progress={trayProgress(working[0])}
              sweeping={trayProgress(working[0]) === null}
              label={heading}
            />
          )}
        </span>
        <span className="gtr-spacer" />
        {isOpen && ended.length > 1 && (
          <button
            type="button"
            className="gtr-btn gtr-btn-text"
            data-touch-hide=""
            onClick={() => onDismiss(ended)}
          >
            {t('genTray.clear')}
          </button>
        )}
        <button
          type="button"
          className="gtr-btn"
          aria-expanded={isOpen}
          aria-label={t(isOpen ? 'genTray.collapse' : 'genTray.expand')}
          onClick={() => setOpen(!isOpen)}
        >
          <ChevronIcon open={isOpen} />
        </button>
      </header>
      {isOpen && (
        <ul className="gtr-rows">
          {runs.map((run) => (
            <TrayRow
              key={run.id}
              run={run}
              here={isHere(run, herePath)}
              isNew={!known.has(run.id)}
              isMain={run === main}
              onOpen={() => onOpen(run)}
              onWatch={onWatch && (() => onWatch(run))}
              onChoose={onChoose && (() => onChoose(run))}
              onBuildNow={onBuildNow && (() => onBuildNow(run))}
              onDismiss={() => {
                onDismiss([run]);
                card.current?.querySelector<HTMLElement>('.gtr-head .gtr-btn:last-child')?.focus();
              }}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

/** Nothing more is to come, from Vyr or from the person. */
function hasEnded(run: GenRun): boolean {
  return !isGenerating(run) && trayPhase(run) !== 'parked';
}

function isHere({ openPath }: GenRun, herePath: string | null): boolean {
  return Boolean(openPath && herePath) && isInside(herePath!, openPath!.replace(/\/+$/, ''));
}

function headingOf(runs: readonly GenRun[], t: Translate): string {
  const countOf = (...phases: string[]) => runs.filter((run) => phases.includes(trayPhase(run))).length;
  const working = countOf('queued', 'live');
  if (working > 0) return working === 1 ? t('genTray.makingOne') : t('genTray.making', { count: working });
  if (countOf('parked') > 0) return t('genTray.parked');
  const done = countOf('done');
  if (done > 0) return done === 1 ? t('genTray.oneReady') : t('genTray.allReady', { count: done });
  return t(countOf('error') > 0 ? 'genTray.failed' : 'genTray.cancelled');
}

/** The ids that were listed when the tray opened: these rows don't make an entrance. */
function useKnown(runs: readonly GenRun[]): ReadonlySet<string> {
  const [known] = useState(() => new Set(runs.map(({ id }) => id)));
  return known;
}

/** Whoever has looked at a result and goes on needs no row for it any more. */
function useSeenRuns(
  runs: readonly GenRun[],
  herePath: string | null,
  onSeen: (runs: readonly GenRun[]) => void,
): void {
  const before = useRef(herePath);
  const latest = useRef({ runs, onSeen });
  latest.current = { runs, onSeen };
  useEffect(() => {
    const left = before.current;
    before.current = herePath;
    if (!left || left === herePath) return;
    const seen = latest.current.runs.filter(
      (run) => !isGenerating(run) && isHere(run, left) && !isHere(run, herePath),
    );
    if (seen.length > 0) latest.current.onSeen(seen);
  }, [herePath]);
}
