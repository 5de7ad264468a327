// Holds everything that the teammate's screens show, and does what they are pressed for. It runs without a screen.
import { errCode } from '#shared/crypto/err-code.ts';
import { anyPending } from '#shared/teammate/lifecycle/live-state.ts';
import { isLocalId } from '#shared/teammate/lifecycle/local-id.ts';
import type { AskDecision, ReceivedAsk, ReceivedStatus } from '#shared/teammate/records/asks.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { ChoiceAnswer, OfferPlaintext, SendMode } from '#shared/teammate/records/offers.ts';
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { TeammateHost } from '../hosts/teammate-host.ts';
import { listReads } from './apply-reads.ts';
import { arrivedFiles } from './arrived-files.ts';
import { type AskView, type AskWords, asking } from './asking.ts';
import { type Box, createFrameScheduler, type ReadBatch, type ReadJob } from './frame-scheduler.ts';
import { FIRST_STATE, type Me, type ModelPhase, modelCore, without } from './model-state.ts';
import { openedOffers } from './opened-offers.ts';
import { ownThings } from './own-things.ts';
import { peopleReads, readNotices } from './people-reads.ts';
import { pickStartSpace } from './start-space.ts';
import type { outboxStore } from './stores/outbox-store.ts';
import { warmLimiter } from './warm-limiter.ts';

export interface ModelOptions {
  /** Where the host itself doesn't know. */
  me?: Me | null;
  /** The space that is shown first, if it is a team's. */
  workspaceId?: string | null;
  outboxStore?: typeof outboxStore;
}

/** While something is under way, the lists are read anew so often: events may get lost. */
const CHECK_MS = 60_000;
const CHECK_OFFLINE_MS = 15_000;

const PHASES: Readonly<Record<string, ModelPhase>> = {
  DEVICE_WIPED: 'wiped',
  DEVICE_STORAGE_UNAVAILABLE: 'storage',
  TOO_MANY_DEVICES: 'too-many',
};

export function createTeammateModel(host: TeammateHost, options: ModelOptions = {}) {
  const core = modelCore(host);
  const { store, patch, order } = core;
  let scheduler: ReturnType<typeof createFrameScheduler> | null = null;
  /** Which start is the latest: an earlier one that ends late changes nothing. */
  let starts = 0;
  let hasConnected = false;

  const add = (job: ReadJob) => scheduler?.add(job);
  const asks = asking(core, add, options.outboxStore);
  const files = arrivedFiles(core);
  const offers = openedOffers(core);
  const loadPeople = peopleReads(core);
  const warm = warmLimiter();
  const lists = listReads(core, {
    isOnItsWay: asks.isOnItsWay,
    onSent: files.openArrived,
    onReceived: offers.openOffers,
  });
  const own = ownThings(core, () => {
    const { received, offers: slots } = store.get();
    offers.tryAgain(received, slots);
  });

  function run({ lists: whole, people, asks: single }: ReadBatch): void {
    const { workspaceId } = store.get();
    if (!workspaceId) return;
    if (whole) void lists.loadLists(workspaceId);
    for (const { askId, box } of single) void lists.refreshAsk(workspaceId, askId, box);
    if (people) void loadPeople(workspaceId, true);
  }

  /** Reads everything from the host. The phase says what came of it. */
  async function begin(): Promise<void> {
    const start = ++starts;
    const phase = await beginWith(() => start === starts).catch((error): ModelPhase => {
      log.warn('[teammate-live] not started', { code: errCode(error) });
      const { code, status } = Object(error) as { code?: string; status?: number };
      return PHASES[code ?? ''] ?? (status === 404 ? 'off' : 'error');
    });
    if (start === starts) patch({ phase });
  }

  async function beginWith(isLatest: () => boolean): Promise<ModelPhase> {
    const things = own.read();
    const [told, workspaces, device] = await Promise.all([
      host.me?.().catch(() => null),
      host.workspaces(),
      host.ensureDevice(),
    ]);
    if (!isLatest()) return 'loading';
    const { userId, displayName } = told ?? options.me ?? {};
    patch(({ settings }) => ({
      me: userId ? { userId, displayName: displayName ?? '' } : null,
      workspaces,
      device,
      settings: { deviceName: device.name, ...settings },
    }));
    const shown = store.get().workspaceId;
    const space = shown ? shownOf(workspaces, shown) : pickStartSpace(workspaces, options.workspaceId);
    if (!space) return 'no-space';
    if (!space.enabled) return 'disabled';
    show(space.id);
    void asks.restore();
    void loadPeople(space.id);
    await Promise.all([lists.readLists(space.id), things]);
    return 'ready';
  }

  /** Empties what belongs to the space that was shown. */
  function show(workspaceId: string): boolean {
    if (store.get().workspaceId === workspaceId) return false;
    lists.startAnew();
    patch({ workspaceId, loadedWorkspaceId: null, people: [], sent: [], received: [] });
    return true;
  }

  async function setWorkspace(workspaceId: string): Promise<void> {
    if (!show(workspaceId)) return;
    await Promise.all([asks.restore(), lists.loadLists(workspaceId), loadPeople(workspaceId)]);
  }

  function hear(event: TeammateHostEvent): void {
    switch (event.type) {
      case 'connection':
        patch({ connected: event.connected });
        if (event.connected && store.get().phase === 'error') void begin();
        // What came between the first reading and the first connection was told to nobody.
        else if (event.connected && !hasConnected && store.get().workspaceId) add({ kind: 'lists' });
        hasConnected ||= event.connected;
        break;
      case 'resync':
        patch({ arriving: {} });
        add({ kind: 'lists' });
        add({ kind: 'people' });
        break;
      case 'ask':
      case 'choice':
        add({ kind: 'ask', askId: event.askId, box: 'received' });
        break;
      case 'update':
        hearUpdate(event);
        break;
      case 'receive-problem':
        if (event.deliveryId) files.noRoomFor(event.deliveryId);
        break;
      case 'received':
        files.landed(event.file.askId);
        break;
      case 'folders':
        patch({ folders: event.folders });
        break;
      case 'status':
        patch({ paused: event.status.paused });
        break;
      case 'key-changed':
      case 'device-added':
        readNotices(core);
        if (event.userId === store.get().me?.userId) void own.actions.refreshDevices().catch(() => {});
        break;
    }
  }

  function hearUpdate({
    askId,
    targetId,
    status,
    sealed,
  }: Extract<TeammateHostEvent, { type: 'update' }>): void {
    if (sealed && lists.seal(askId, sealed)) return;
    if (targetId) {
      const isArriving = status === 'arriving';
      patch(({ arriving }) => ({
        arriving: isArriving ? { ...arriving, [targetId]: true } : without(arriving, targetId),
      }));
    }
    // Of an ask to oneself, one event tells both sides.
    const { sent, received } = store.get();
    const isOwn = [sent, received].every((box) => box.some(({ id }) => id === askId));
    add({ kind: 'ask', askId, ...(isOwn ? {} : boxOf(status)) });
  }

  /** Events may get lost, and nobody tells when a person comes online. */
  function check(): void {
    const { phase, workspaceId, sent, received } = store.get();
    if (phase === 'error') return void begin();
    if (phase !== 'ready' || !workspaceId) return;
    void loadPeople(workspaceId);
    const optimistic = sent.filter(({ id, outbox }) => isLocalId(id) && outbox !== 'refused').length;
    if (anyPending({ optimistic, opening: offers.opening(), sent, received })) add({ kind: 'lists' });
  }

  function start(): () => void {
    scheduler = createFrameScheduler(run);
    const stopHearing = host.subscribe(hear);
    let checkedAt = Date.now();
    const timer = setInterval(() => {
      const every = store.get().connected ? CHECK_MS : CHECK_OFFLINE_MS;
      if (isHidden() || Date.now() - checkedAt < every) return;
      checkedAt = Date.now();
      check();
    }, CHECK_OFFLINE_MS);
    const onLook = () => {
      if (isHidden() || store.get().phase !== 'ready') return;
      add({ kind: 'lists' });
      void loadPeople(store.get().workspaceId!);
    };
    globalThis.document?.addEventListener('visibilitychange', onLook);
    void begin();
    return () => {
      starts++;
      clearInterval(timer);
      globalThis.document?.removeEventListener('visibilitychange', onLook);
      stopHearing();
      scheduler?.dispose();
      scheduler = null;
      files.dispose();
      asks.dispose();
    };
  }

  /** The service tells of it a moment later. */
  function showDecided({ id }: ReceivedAsk, decision: AskDecision): void {
    const status: ReceivedStatus = decision === 'send' ? 'APPROVED' : 'DECLINED';
    const decidedAt = new Date().toISOString();
    order.stamp(`r:${id}`);
    patch(({ received }) => ({
      received: received.map((one) => {
        if (one.id !== id || one.target.status === 'SENT') return one;
        const { sendFailed: _, ...target } = one.target;
        return { ...one, target: { ...target, status, decidedAt } };
      }),
    }));
  }

  const { setPaused } = host;
  const actions = {
    ...own.actions,

    /** Answers the service's ask, or what stands for it while it waits for a line. Fails when it is refused at once. */
    ask(input: AskWords, view?: AskView) {
      const { workspaceId } = store.get();
      // Whether they are there is told beside their ask.
      if (workspaceId && warm.take(input.toUserId)) void loadPeople(workspaceId);
      return asks.ask(input, view).catch((error) => {
        // This device was removed elsewhere while the screen stood: it says so, and how to go on.
        if (Object(Object(error).data).error === 'DeviceUnknown') void begin();
        throw error;
      });
    },
    cancel: asks.cancel,

    /** "stale": it was answered before. */
    async decide(
      ask: ReceivedAsk,
      decision: AskDecision,
      ref?: string | null,
      offer?: OfferPlaintext | null,
      answer?: ChoiceAnswer | null,
    ): Promise<'done' | 'stale'> {
      const result = await host.decide(ask, decision, ref, offer, answer);
      if (result !== 'stale') showDecided(ask, decision);
      add({ kind: 'ask', askId: ask.id, box: 'received' });
      return result;
    },

    /** Sends several files at once. Fails when it was answered before. */
    async sendMany(ask: ReceivedAsk, refs: string[], mode: SendMode, rev: number): Promise<void> {
      await host.decideMany!(ask.target.id, refs, mode, rev);
      showDecided(ask, 'send');
      add({ kind: 'ask', askId: ask.id, box: 'received' });
    },

    async refresh(): Promise<void> {
      const { phase, workspaceId } = store.get();
      if (phase !== 'ready' || !workspaceId) return begin();
      await Promise.all([own.read(), lists.loadLists(workspaceId), loadPeople(workspaceId, true)]);
    },

    /** Null chooses anew which space is shown. */
    async reloadWorkspaces(nextId?: string | null): Promise<void> {
      const workspaces = await host.workspaces();
      const { workspaceId, phase } = store.get();
      patch({ workspaces });
      const next = shownOf(workspaces, nextId === undefined ? workspaceId : nextId);
      if (phase === 'ready' && next?.enabled) return setWorkspace(next.id);
      if (next) show(next.id);
      return begin();
    },
    setWorkspace,

    openFile: files.openFile,
    saveFile: (file: ReceivedFile) => host.save(file),

    async signOutDevice(given?: { eraseLearned?: boolean }): Promise<void> {
      await host.signOutDevice(given);
      starts++;
      asks.dispose();
      lists.startAnew();
      // The line is the window's: it is there for whoever sets the device up again.
      store.set({ ...FIRST_STATE, connected: store.get().connected, phase: 'signed-out' });
    },
    hideAsksFrom: lists.hideAsksFrom,
    /** After that. */
    showAsksFrom(userId: string): void {
      lists.showAsksFrom(userId);
      add({ kind: 'lists' });
    },

    /** Only where folders are shared. */
    ...(setPaused &&
      host.caps.shareFolders && {
        async setPaused(paused: boolean): Promise<void> {
          await setPaused.call(host, paused);
          patch({ paused });
        },
      }),
  };

  return { store, actions, start };
}

export type TeammateActions = ReturnType<typeof createTeammateModel>['actions'];

/** The one that was wanted, as long as it is there. */
function shownOf(
  workspaces: readonly TeammateWorkspaceView[],
  wantedId: string | null | undefined,
): TeammateWorkspaceView | null {
  return (
    workspaces.find(({ id, enabled }) => id === wantedId && enabled) ?? pickStartSpace(workspaces, wantedId)
  );
}

/** An asker hears of "sent", the asked person of "SENT". */
function boxOf(status: string): { box?: Box } {
  if (!status) return {};
  return { box: status === status.toUpperCase() ? 'received' : 'sent' };
}

function isHidden(): boolean {
  return globalThis.document?.visibilityState === 'hidden';
}

const log = createLogger('teammate');
