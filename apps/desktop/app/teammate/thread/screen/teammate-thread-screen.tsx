// The teammate's main screen: whom the person can ask, and the open thread beside it.
import { X } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { pendingConnectLink } from '../../../core/asks/connect-link.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { type TeammateModel, useTeammate } from '../../model/use-teammate.ts';
import { useTheme } from '../../settings/appearance/appearance.ts';
import { notePresses } from '../../settings/sheets/sheet-focus.ts';
import { openSettings } from '../../settings/stack/open-settings.ts';
import { openDrafts } from '../composer/drafts.ts';
import { type ConnectionsClient, NO_CONNECTIONS } from '../connections/connections-client.ts';
import { W3Layer } from '../extensions/layers.tsx';
import { PreviewProvider } from '../previews/use-received-preview.tsx';
import { noteTyping } from '../review/typed-lately.ts';
import type { SheetName } from '../thread-env.ts';
import { useSelfTakes } from '../transfers/use-self-takes.ts';
import { redirectTab } from '../view-model/start-thread.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import { threadsOf } from '../view-model/threads.ts';
import { dismissBootFrame } from './boot-frame.ts';
import { PhaseMessage } from './phase-message.tsx';
import './screen.css';
import { connectingTeams, type OpenSheet, ScreenSheets } from './screen-sheets.tsx';
import { useTeammateSensory } from './sensory.ts';
import { Loading } from './state-message.tsx';
import { type ThreadPlace, threadInMemory } from './thread-place.ts';
import { ThreadSide } from './thread-side.tsx';
import { ThreadView } from './thread-view.tsx';
import { useDecisions } from './use-decisions.ts';
import { useLinkedAsk } from './use-linked-ask.ts';
import { useNarrow } from './use-narrow.ts';
import { useOpenThread } from './use-open-thread.ts';
import { useThreadEnv } from './use-thread-env.ts';

/**
 * Turns the host's state into the screen. `useTeammate` yields a phase; as long as that is
 * 'ready', `Threads` sorts the records into threads and `useOpenThread` matches them with the key
 * that `place` keeps. From the open thread, or else the first one, comes the `env` that the list,
 * the thread and the sheets share. Which sheet is open is known to `Threads` alone, so leaving
 * 'ready' forgets it, while the open key outlives that in `place`.
 */
export interface ThreadScreenProps {
  host: TeammateHost;
  conn?: ConnectionsClient;
  /** The team that the person has chosen elsewhere in the app. */
  workspaceId?: string | null;
  /** Where the open thread is kept; in memory, unless another place is named. */
  place?: ThreadPlace;
  /** Absent where there is nothing to go back to. */
  onClose?: () => void;
}

/**
 * `more` carries `conn` and `onClose` on to `Threads`. `workspaceId` stays behind: below here the
 * team is read from `tm.state`, which can be another one than was chosen outside.
 */
export function TeammateThreadScreen({
  host,
  workspaceId = null,
  place: given,
  ...more
}: ThreadScreenProps): ReactNode {
  const { t } = useTranslation();
  // Settled at the first render: a `place` given later is ignored. Without the state, each render
  // would make a new memory and lose the open thread.
  const [place] = useState(() => given ?? threadInMemory());
  // Other areas open a thread as a step of its own in any width, so Back returns to where the
  // person was.
  const openThread = useCallback((key: string) => place.open(key, { asStep: true }), [place]);
  const tm = useTeammate(host, { workspaceId });
  const { phase, me } = tm.state;
  // Hangs on the id alone: a new `me` object with the same id opens nothing anew. What
  // `openDrafts` returns is run as the clean-up before the next id's turn.
  useEffect(() => openDrafts(me?.userId ?? ''), [me?.userId]);
  useEffect(notePresses, []);
  useEffect(noteTyping, []);
  useTeammateSensory(tm.state);
  useChosenWorkspace(tm, workspaceId);
  const isReady = phase === 'ready';
  useEffect(() => {
    if (isReady) dismissBootFrame();
  }, [isReady]);
  // `W3Layer` stands outside the choice of phase, so it stays mounted when the phase changes. The
  // close button is drawn here only before 'ready', because `Threads` hands `onClose` to its own
  // list.
  return (
    <div className="tm" data-theme={useTheme()} data-testid="teammate">
      <PreviewProvider hostKey={host}>
        {phase === 'ready' ? (
          <Threads {...more} host={host} tm={tm} place={place} />
        ) : phase === 'loading' ? (
          <Loading />
        ) : (
          <PhaseMessage phase={phase} tm={tm} host={host} onClose={more.onClose} />
        )}
        {!isReady && more.onClose && (
          <IconButton className="tt-leave" label={t('teammate.thread.close')} onClick={more.onClose}>
            <X size={18} />
          </IconButton>
        )}
        <W3Layer
          tm={tm}
          host={host}
          conn={more.conn ?? NO_CONNECTIONS}
          openThread={openThread}
          over={place.over}
        />
      </PreviewProvider>
    </div>
  );
}

/** The person has chosen another team elsewhere in the app while the screen stands. */
function useChosenWorkspace({ state, actions }: TeammateModel, workspaceId: string | null): void {
  // Starts with the team that `useTeammate` was already given, so the first render switches
  // nothing.
  const [followed, setFollowed] = useState(workspaceId);
  // False for null, for a team that isn't in the list and for one that isn't enabled; the choice
  // then waits until the list has it.
  const isThere =
    state.phase === 'ready' && state.workspaces.some(({ id, enabled }) => id === workspaceId && enabled);
  // Opened with 'a' and then given 'b', it does nothing until 'b' is listed and enabled, and then
  // switches once. A team chosen inside the screen afterwards stays, since `followed` is 'b'
  // already.
  useEffect(() => {
    if (workspaceId === followed || !isThere) return;
    setFollowed(workspaceId);
    void actions.setWorkspace(workspaceId!);
  }, [workspaceId, followed, isThere, actions]);
}

/**
 * `place` is optional in the props but required here, as the screen has filled it in by now.
 */
type ThreadsProps = Omit<ThreadScreenProps, 'workspaceId'> & { tm: TeammateModel; place: ThreadPlace };

function Threads({ host, tm, conn = NO_CONNECTIONS, place, onClose }: ThreadsProps): ReactNode {
  const { state } = tm;
  const narrow = useNarrow();
  const threads = useThreads(state, conn.list);
  // The function itself is passed, so the link is read once, as this mounts, and the same one is
  // still there for the sheets later.
  const [link] = useState(pendingConnectLink);
  const [sheet, setSheet] = useState<OpenSheet | null>(link && 'accept');
  // One tab can lead to a thread, a sheet, both or neither. Only in a narrow window does the
  // thread count as a step, since there it takes the place of the list.
  const onTab = (tab: string): void => {
    const to = redirectTab(tab, threads);
    if (to?.t) place.open(to.t, { asStep: narrow });
    if (to?.sheet) setSheet(to.sheet);
  };
  // Settings aren't among the sheets kept here: they open on their own, and `sheet` stays as it
  // was.
  const openSheet = useCallback(
    (name: SheetName) => (name === 'settings' ? openSettings() : setSheet(name)),
    [],
  );
  // Must stay the same function: the effect below depends on it and would otherwise leave and take
  // its step at each render.
  const closeSheet = useCallback(() => setSheet(null), []);
  // Those of other areas keep their own steps.
  const isOver = sheet !== null && sheet !== 'share' && sheet !== 'share-theirs';
  // Depends on whether a sheet is over the thread, not on which. From 'connect' to 'accept' the
  // step is kept; from 'connect' to 'share' it is given back.
  useEffect(() => (isOver ? place.over(closeSheet) : undefined), [isOver, place, closeSheet]);
  // Comes before `useOpenThread`, which needs `isAwaited` to know that a linked ask may still
  // decide the thread.
  const { isAwaited, shown } = useLinkedAsk({ tm, host, threads, place, narrow, onTab });
  // An empty list counts as not known, whether people are still loading or there are none.
  const isKnown = state.people.length > 0;
  const { th, isSettled, openThread, toList } = useOpenThread(threads, place, { narrow, isKnown, isAwaited });
  const decisions = useDecisions(tm, host);
  const decidedHere = useSelfTakes(tm, decisions.decidedHere);
  const doors = { openThread, openSheet, openYou: openSettings };
  // Beside the list stands what needs a thread, also while none is open.
  const env = useThreadEnv(th ?? threads[0], { tm, host, conn, decisions, ...doors });
  // Both are needed: a client that is available, and a team that can connect. Otherwise the list
  // gets no `onConnect`.
  const mayConnect = conn.available && connectingTeams(state.workspaces).length > 0;
  // A wide window shows list and thread side by side, a narrow one either of them. The key on
  // `ThreadView` mounts it anew for each thread, so nothing kept in its state passes from one
  // person to the next.
  return (
    <>
      {env && (!narrow || !th) && (
        <ThreadSide
          env={env}
          threads={threads}
          current={th?.key ?? null}
          tm={tm}
          onOpen={openThread}
          onOpenYou={openSettings}
          onClose={onClose}
          onConnect={mayConnect ? () => setSheet('connect') : undefined}
        />
      )}
      {env && th && (
        <ThreadView
          key={th.key}
          env={env}
          decidedHere={decidedHere}
          shown={shown}
          isSettled={isSettled}
          onBack={narrow ? toList : undefined}
          onPerson={setSheet}
        />
      )}
      {!th && !narrow && <Loading />}
      <ScreenSheets sheet={sheet} tm={tm} env={env} conn={conn} link={link} onClose={closeSheet} />
    </>
  );
}

/** They are sorted anew only when something of theirs is another one. */
function useThreads(state: TeammateState, connections: ConnectionsClient['list']): TeammateThread[] {
  const { me, people, sent, received, myDevices, device, workspaces, workspaceId } = state;
  // Depends on the single fields, as `state` may be a new object for reasons that don't touch the
  // threads. `now` is therefore the time of the last sorting. A field added to `facts` belongs in
  // the list below too.
  return useMemo(() => {
    const facts = { me, people, sent, received, myDevices, device, workspaces, workspaceId };
    return threadsOf(facts, { now: Date.now(), connections });
  }, [me, people, sent, received, myDevices, device, workspaces, workspaceId, connections]);
}
