// Shows the run that was asked for over everything else, from its start until the person leaves it. Closing it stops nothing.
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../../core/kit/dialogs/quiet-modal.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ImageRunCard } from '../../generation/cards/image-run-card.tsx';
import { cleanIntentSummary } from '../../generation/persistence/intent-summary.ts';
import { GenFlowStream } from '../../generation/stream/gen-flow-stream.tsx';
import { ImageResultCard } from '../../generation/stream/picture-results.tsx';
import { type StreamTarget, streamTarget } from '../../motion/stream-target.ts';
import { takeFailedRun } from '../ai-runs/failed-run.ts';
import { aiRunning, aiTarget } from '../ai-runs/run-status.ts';
import { insertMedia } from '../explainers/explainer-doors.ts';
import { closeCreateOverlay } from './close-create.ts';
import { createSessionId } from './create-session.ts';
import { useDesignCards } from './designs/design-cards.tsx';
import { endCreateFlow } from './end-create-flow.ts';
import { takeCreateEntry } from './flow/create-entry.ts';
import { createFlow, type DoneRecord, rememberedBuild, type StreamRun, setFlow } from './flow/flow-state.ts';
import { CopyCard } from './stream/copy-card.tsx';
import { DraftStep, useDraft } from './stream/draft-step.tsx';
import { NextRequest } from './stream/next-request.tsx';
import { keepSessionInAddress } from './stream/session-in-address.ts';
import { StreamDock } from './stream/stream-dock.tsx';
import './stream-screen.css';
import { streamedPages } from './stream/streamed-pages.ts';
import { useVideoCards } from './stream/video-cards.tsx';
import { watchedRun } from './stream/watched-run.ts';

/** `embedded`: it stands in the conversation that asked for the build. */
export function StreamScreen({ embedded = false }: { embedded?: boolean }): ReactNode {
  const { t } = useTranslation();
  const { run, done } = useStore(createFlow);
  // Its `tries` is the key of GenFlowStream below: when the number changes, React mounts the
  // stream anew, and no local state of the last try stays.
  const watched = useStore(watchedRun);
  const pages = useStore(streamedPages);
  const isWorking = useStore(aiRunning, ({ active }) => active);
  const frame = useRef<HTMLDivElement>(null);
  // No button is chosen for whoever only watches.
  useDialogA11y(frame, { onClose: close, initialFocusRef: frame, enabled: !embedded });
  // The function that comes back is the effect's cleanup, so the hold ends when the screen
  // unmounts. In the conversation nothing is held.
  useEffect(() => (embedded ? undefined : holdQuietModal()), [embedded]);
  useEffect(() => (embedded ? undefined : keepSessionInAddress()), [embedded]);
  useEffect(() => {
    // Inside the conversation, Back and Forward must not end or set aside the run from here.
    if (embedded) return;
    window.addEventListener('popstate', leaveWithPage);
    return () => window.removeEventListener('popstate', leaveWithPage);
  }, [embedded]);
  const problem = useMemo(
    () =>
      done?.failed
        ? {
            kind: done.failCode === 'cancelled' ? ('stopped' as const) : ('failed' as const),
            message: watched?.message ?? '',
          }
        : null,
    [done, watched?.message],
  );
  const target = useStore(aiTarget, ({ path }) => (path ? parentOf(path) : null));
  // After a reload only the run knows where it builds.
  const building = target ?? (run?.kind === 'page' ? run.folder : null);
  // No plan is looked for during an edit, after the end, or once a page has come. The null also
  // makes the hook forget that a plan was answered, so another try can show its own.
  const [draft, draftAnswered] = useDraft(watched?.isEdit || done || pages.length > 0 ? null : building);
  const design = useDesignCards();
  // While a plan or a design waits for the person, the stream is not shown as generating, even if
  // the run state is still active.
  const isSettled = !draft && Object.keys(design.cards).length === 0;
  const video = useVideoCards(run);
  const pictures = usePictureCards(run, watched?.startedAt ?? 0);
  // The parts are spread into one set of slots, where a later one wins if two use the same name. A
  // part that has nothing to show gives an empty object and adds no slot.
  const cards = { ...pictures, ...video, ...design.cards, ...copyCard(run) };
  // The card of a video has its own buttons, and says why it has failed.
  const shown = run ? shownOf(run, done, watched?.isEdit === true) : 'pages';
  // A video that failed with `failCode` null is told by its card, so `problem` is withheld from
  // the stream. With 'cancelled' this is false, and the stream tells of the stop itself.
  const isToldByCard = shown === 'video' && done?.failCode !== 'cancelled';
  // Its request can be changed below, also when the video has failed.
  const hasOwnDock = design.isChoosing || run?.customize || (isToldByCard && !done?.failed);
  const slots =
    draft && building
      ? { ...cards, draft: <DraftStep folderPath={building} draft={draft} onAnswered={draftAnswered} /> }
      : cards;
  // This return has to stay below the hooks: React needs the same hooks in the same order on each
  // render, and `run` can come and go while the screen is mounted.
  if (!run) return null;
  return (
    <div
      ref={frame}
      className="gen-stream"
      role={embedded ? 'region' : 'dialog'}
      aria-modal={embedded ? undefined : true}
      aria-label={t('genStream.column')}
      data-testid="gen-stream"
    >
      <GenFlowStream
        key={watched?.tries}
        open
        editRun={watched?.isEdit ?? false}
        genActive={isWorking && !done && isSettled}
        finished={done !== null}
        problem={isToldByCard ? null : problem}
        pages={pages}
        shownPages={pages}
        genFolderPath={run.folder}
        genFilePath={shown === 'images' ? null : (done?.openPath ?? null)}
        pageless={shown !== 'pages'}
        slots={slots}
        lede={cleanIntentSummary(run.prompt)}
        after={done && !done.failed && !embedded && !run.customize && <NextRequest />}
        dock={hasOwnDock ? null : <StreamDock onClose={close} />}
        onClose={close}
      />
    </div>
  );
}

/**
 * Tells whether the stream shows pages or something else in their place. A picture run that has no
 * folder yet is passed as null, so only `intent` speaks for it; when no target is found, the
 * answer is 'pages'.
 */
function shownOf({ kind, folder }: StreamRun, done: DoneRecord | null, isEdit: boolean): StreamTarget['kind'] {
  const target = streamTarget({
    imageRun: kind === 'images' && folder ? { folder } : null,
    audioRun: kind === 'audio' ? { folder, done: done !== null } : null,
    videoRun: kind === 'video' ? { folderPath: folder, filePath: done?.openPath } : null,
    intent: kind,
    folderEdit: isEdit && folder ? { path: folder, status: done ? 'done' : 'generating' } : null,
  });
  return target?.kind ?? 'pages';
}

/** A run that draws shows its pictures, and how far they are until then. */
function usePictureCards(run: StreamRun | null, startedAt: number): Record<string, ReactNode> {
  // Only the list of pictures is selected from the flow. It can be filled after the run has ended,
  // when pictures that the stream missed are recovered from the folder.
  const pictures = useStore(createFlow, (flow) => flow.pictures);
  const isDrawing = run?.kind === 'images' && run.folder !== null;
  // One path is enough for the results to replace the progress card; an empty list counts as no
  // pictures yet. Each picture is keyed by its full path, which is also what gets inserted, while
  // only the last part is shown as its name.
  if (pictures?.length) {
    const images = pictures.map((key) => ({ key, filename: leafOf(key) }));
    return {
      pictures: <ImageResultCard images={images} onInsert={(key) => void insertMedia('image', key)} />,
    };
  }
  return isDrawing
    ? {
        images: (
          <ImageRunCard folderPath={run.folder!} request={run.details ?? run.prompt} startedAt={startedAt} />
        ),
      }
    : {};
}

function copyCard(run: StreamRun | null): Record<string, ReactNode> {
  return run?.customize ? { copy: <CopyCard {...run.customize} /> } : {};
}

/**
 * The end is looked at before the overlay closes, as closing may clear the flow that holds it.
 * Only a cancelled build has its remains discarded; after another failure they are left alone
 * here.
 */
function close(): void {
  // What a stopped build has left goes with the stream.
  if (createFlow.get().done?.failCode === 'cancelled') takeFailedRun('discarded');
  void closeCreateOverlay();
}

/** Back and Forward have led somewhere else already. */
function leaveWithPage(): void {
  // Both are read before anything is changed, so the choice below rests on the flow as it was when
  // the person navigated.
  const { run, done } = createFlow.get();
  takeCreateEntry();
  // A run with `done` set, or no run at all, has nothing left to follow, so the whole flow ends.
  // With a run and `done` null the build still goes on, and it is set aside instead.
  if (done || !run) endCreateFlow({ reason: 'left-stream' });
  else {
    // The run is remembered with its session id before it is taken off the flow, so there is no
    // moment in which neither place knows of it.
    rememberedBuild.set({ run, cs: createSessionId.get() });
    // Clearing `run` alone is enough to make this screen render nothing; the rest of the flow
    // stays.
    setFlow({ run: null });
  }
}
