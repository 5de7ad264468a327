// The teammate beside the computer's own program, which searches, opens, decides, sends and receives. The service is asked
// directly for the account and for lists of asks alone.
import { errCode } from '#shared/crypto/err-code.ts';
import type { AgentDeviceNotice, TeammateAgentBridge, TeammateW3 } from '#shared/shell/teammate-agent.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import { sanitizeOffer } from '#shared/teammate/clean/clean-offer.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { AgentStatus, TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { OfferOpenState } from '#shared/teammate/records/offers.ts';
import type { KeyWarning, TeammateDevice, TeammatePerson } from '#shared/teammate/records/people.ts';
import type { SentItem } from '#shared/teammate/records/sent-item.ts';
import type { TriedSearch } from '#shared/teammate/records/tried-search.ts';
import { createLogger } from '../../core/log/logger.ts';
import { agentChain } from '../devices/agent-chain.ts';
import { candidateFiles, candidatePreviews } from '../transfer/previews/candidate-previews.ts';
import { receivedPreviews } from '../transfer/previews/received-previews.ts';
import { listAll } from './ask-lists.ts';
import { readAsk, sendAsk, senderOf } from './asking.ts';
import { blocking } from './blocking.ts';
import { restoreBridgeError, withErrorCodes } from './bridge-errors.ts';
import { workspacesFromConfig } from './config.ts';
import { copySecret } from './copy-secret.ts';
import { covering } from './covering.ts';
import { download } from './download.ts';
import { HostError } from './host-errors.ts';
import { offeredPicture } from './offered-picture.ts';
import { ownFilesHost } from './own-files-host.ts';
import type { TeammateHost } from './teammate-host.ts';
import { isStale } from './web-decisions.ts';
import { arrivingDeliveries, hostEventOf, type SocketEvent } from './web-events.ts';

/** Programs that weren't updated for a while lack some of it. */
type Later = 'decideMany' | 'pickOption' | 'receivedFind' | 'acknowledgeDevice' | 'noteAsk' | 'keepReceived';
/**
 * Makes the later methods optional, so the compiler demands a check or a fallback wherever one is
 * called.
 */
type AgentBridge = Omit<TeammateAgentBridge, Later> & Partial<Pick<TeammateAgentBridge, Later>>;

export interface AgentHostOptions {
  bridge: AgentBridge;
  w3: TeammateW3;
  api(method: string, path: string, body?: unknown): Promise<unknown>;
  /** Who is signed in to the app; null lets the computer work for itself. */
  me: { userId: string } | null;
  onSocketEvent(hear: (event: SocketEvent) => void): () => void;
}

export interface AgentHost extends TeammateHost {
  end(): void;
}

/** Where nobody is signed in, the computer works for itself. */
const LOCAL_SPACE = { id: 'local', name: '', kind: 'PERSONAL', enabled: true } as const;

const log = createLogger('teammate');

/**
 * Joins three sources into one host: the computer's program through `bridge`, its other calls
 * through `w3`, and the service through `api`. Events from the bridge and the socket update the
 * small caches below and are then passed to the hearers. With `me` null, lists from the service
 * come back empty and actions that need it fail.
 */
export function createAgentHost(options: AgentHostOptions): AgentHost {
  const { bridge: bare, w3, api, onSocketEvent, me } = options;
  const bridge = withErrorCodes(bare);
  const ask = teammateAsker(api);
  const hearers = new Set<(event: TeammateHostEvent) => void>();
  // Remembers deliveries heard of on the socket, for `receive` to look up by target.
  const arriving = arrivingDeliveries();
  let isConnected = false;
  // Lives in memory only: a standing notice put aside here shows again with the next host.
  const snoozed = new Set<string>();
  let status: AgentStatus | null = null;
  let device: TeammateDevice | null = null;
  let notices: AgentDeviceNotice[] = [];
  let warnings: KeyWarning[] = [];

  const tell = (event: TeammateHostEvent) => {
    // Goes through a copy, so a hearer that subscribes or leaves while being told doesn't change
    // this round.
    for (const hear of [...hearers]) hear(event);
  };

  async function statusNow(): Promise<AgentStatus> {
    // Asked once and then kept current by status events. Signing out and setting up again empty
    // it.
    status ??= await bridge.status();
    return status;
  }

  async function deviceNow(): Promise<TeammateDevice | null> {
    // A null answer isn't kept, so a computer without keys is asked again next time.
    device ??= await bridge.device();
    return device;
  }

  /** The person has signed this computer out of the teammate, but not themself out of the app. */
  const hasLeft = async () => me !== null && !(await statusNow()).signedIn;

  // The way to the service for actions that need this computer to take part. It refuses before
  // anything is sent, with `DEVICE_WIPED` after a sign-out here and `NoComputers` where nobody is
  // signed in.
  async function line(): Promise<typeof ask> {
    if (await hasLeft()) throw new HostError('[teammate-agent] this computer was signed out', 'DEVICE_WIPED');
    if (!me) throw new HostError('[teammate-agent] nobody is signed in', 'NoComputers');
    return ask;
  }

  /** What screens read at once is fetched ahead. */
  async function readNotices(): Promise<void> {
    try {
      // Both are replaced together or not at all: if either read fails, the old lists stay.
      [notices, warnings] = await Promise.all([bridge.deviceNotices(), bridge.keyWarnings()]);
    } catch (error) {
      log.warn('[teammate-pins] notices not read', { code: errCode(error) });
    }
  }

  const drop = (deviceId: string) => {
    notices = notices.filter((notice) => notice.deviceId !== deviceId);
  };
  const noticeOf = (deviceId: string) => notices.find((notice) => notice.deviceId === deviceId);

  const offBridge = bare.onEvent(async (event) => {
    if (event.type === 'status') status = event.status;
    // The screens read them when they hear of it.
    if (event.type === 'key-changed' || event.type === 'device-added') await readNotices();
    tell(event);
  });
  const offSocket = onSocketEvent((heard) => {
    const event = hostEventOf(heard);
    if (!event) return;
    if (event.type === 'connection') isConnected = event.connected;
    // Noted before the hearers are told, so a screen that calls `receive` at once finds the
    // delivery.
    arriving.note(event);
    tell(event);
  });
  void readNotices();
  // Fills the cache that `deviceId` below reads without waiting. A failure is dropped here, as the
  // next `deviceNow` asks again.
  void deviceNow().catch(() => {});

  const deviceId = () => device?.id ?? null;
  const files = candidateFiles(bridge, deviceId);

  return {
    caps: {
      shareFolders: true,
      searchesHere: true,
      savesToDisk: true,
      // A getter, since the status arrives later than this object is made; until then the answer
      // is false.
      get startAtLogin() {
        return status?.canStartAtLogin === true;
      },
      keepsLearning: true,
    },
    mine: ownFilesHost(w3),
    subscribe(hear) {
      // Added before the replay below, so the hearer is already subscribed when it is told of the
      // connection.
      hearers.add(hear);
      // The line may have been there before the screen.
      if (isConnected) hear({ type: 'connection', connected: true });
      return () => void hearers.delete(hear);
    },

    async me() {
      const { signedIn, userId, displayName } = await statusNow();
      if (!signedIn || !userId) return null;
      let avatarUrl: string | null = null;
      try {
        // An empty address becomes null, and a failed read costs the picture but not the name.
        avatarUrl = (await ask('GET /teammate/account', {})).avatarUrl || null;
      } catch (error) {
        log.warn('[teammate-face] my account read failed', { code: errCode(error) });
      }
      return { userId, displayName: displayName ?? '', avatarUrl };
    },
    async workspaces() {
      if (!me) return [LOCAL_SPACE];
      // Passed as a function, so the older route is asked only if `workspacesFromConfig` calls it.
      const legacy = async () => ({ workspaces: await api('GET', '/workspaces') });
      return workspacesFromConfig(await ask('GET /teammate/config', {}), legacy);
    },
    async ensureDevice() {
      // Only a signed-in person can have signed this computer out, so without one the check is
      // left out and the local keys are enough.
      if (me) await line();
      const here = await deviceNow();
      if (!here) throw new HostError('[teammate-agent] this computer has no keys', 'DEVICE_WIPED');
      return { ...here, safetyCode: safetyCode(here.publicKey) };
    },
    async setUpDeviceAgain() {
      device = null;
      status = null;
      await bridge.setUpAgain();
    },
    async people(workspaceId) {
      if (!me) return [];
      // `withErrorCodes` wraps the bridge alone, so errors from `w3` have to be restored by hand
      // here.
      const people = await w3.invoke('w3:people:list', workspaceId).catch((error) => {
        throw restoreBridgeError(error);
      });
      // Read again before the list is returned, so a screen that shows these people finds warnings
      // of the same moment.
      await readNotices();
      return people as TeammatePerson[];
    },

    async ask(input) {
      // `line` comes first, so a computer that was signed out fails before an ask is sent.
      const sent = await sendAsk(await line(), input, (await deviceNow())?.id, log);
      const owners = sent.targets.map(({ ownerId }) => ownerId);
      // The ask has already gone out, so a failure here is only logged: rejecting would make a
      // sent ask look unsent. Older programs lack the method, and then the whole chain is skipped.
      await bridge.noteAsk?.(sent.id, owners).catch((error) => {
        log.warn('[teammate-ask] the computer was not told', { code: errCode(error) });
      });
      return sent;
    },
    // Reading needs no `line`: without a signed-in person there is simply nothing, and a computer
    // that was signed out can still show its asks.
    askById: async (askId, box) => (me ? readAsk(ask, askId, box) : null),
    sent: async (workspaceId) => (me ? listAll(ask, 'sent', workspaceId, log) : []),
    received: async (workspaceId) =>
      me ? listAll(ask, 'received', workspaceId, log, (await deviceNow())?.id) : [],
    async cancel(askId) {
      await (await line())('POST /teammate/asks/:ask/cancel', { ask: askId });
    },
    async cancelRequest(clientRequestId) {
      return (await (await line())('POST /teammate/asks/cancel', {}, { body: { clientRequestId } })).askId;
    },

    async openOffer(asked): Promise<OfferOpenState> {
      const sealed = sealedOffers(asked);
      const here = (await deviceNow())?.id;
      // True when some offer comes from another device than this one. With offers from A and B on
      // computer A it holds, and the ask's id is passed along; while this computer's id is unknown
      // it doesn't.
      const hasOthers = here !== undefined && sealed.some(({ agentDeviceId }) => agentDeviceId !== here);
      const { id: targetId } = asked.target;
      const opened = hasOthers ? bridge.openOffer(targetId, asked.id) : bridge.openOffer(targetId);
      const offer = sanitizeOffer(await opened);
      if (offer) return { state: 'opened', offer, computers: 1 };
      if (!sealed.length) return { state: 'none' };
      // A sealed offer is keyed by the devices that can open it. If it has keys for a laptop and a
      // phone and this is the desktop, the answer is "other-device"; if this computer is among
      // them, or its own id is unknown, opening has failed here.
      const isHere = !here || sealed.some((one) => Object.hasOwn(Object(one.offer), here));
      return { state: isHere ? 'failed' : 'other-device' };
    },
    lookAgain: (asked, words) => bridge.lookAgain(asked.target.id, words ?? null),
    async decide({ target }, decision, ref, _offer, answer) {
      try {
        await bridge.decide(target.id, decision, ref ?? undefined, answer ?? undefined);
      } catch (error) {
        // Someone has answered already or the offer has changed: that is a result for the screen,
        // while other errors are passed on.
        if (isStale(error)) return 'stale';
        throw error;
      }
      log.info('[teammate-decide] answered', { target: target.id.slice(0, 8), decision });
      return 'done';
    },
    async decideMany(targetId, refs, mode, rev) {
      if (!bridge.decideMany) {
        // An older program can still send one file through `decide`. One ref goes that way; two
        // refs, or none, end in `NEEDS_UPDATE`.
        const [ref, ...others] = refs;
        if (ref && !others.length) return bridge.decide(targetId, 'send', ref);
        throw new HostError('[teammate-decide] this app cannot send several files yet', 'NEEDS_UPDATE');
      }
      await bridge.decideMany(targetId, refs, mode, rev);
      const about = { target: targetId.slice(0, 8), decision: 'send', rows: refs.length, mode };
      log.info('[teammate-decide] answered', about);
    },
    async pickOption(askId, deliveryId, index) {
      if (!bridge.pickOption) {
        throw new HostError('[teammate-pick] this app cannot keep one option yet', 'NEEDS_UPDATE');
      }
      const { removed, feedback } = await bridge.pickOption(askId, deliveryId, index);
      // The screen learns whether anything was removed, while the log keeps the count: 2 removed
      // is told as true, 0 as false.
      const told = { index, removed: removed > 0, feedback: feedback ?? 'none' };
      const about = { delivery: deliveryId.slice(0, 8), removed, feedback: told.feedback };
      log.info('[teammate-pick] kept one option', about);
      return told;
    },
    schedule: ({ target }, at) => bridge.schedule(target.id, at),

    // A program without `receivedFind` gives undefined, which counts as not here.
    isHere: async (deliveryId) => Boolean(await bridge.receivedFind?.(deliveryId)),
    async receive(asked, targetId, { deliveryId: given } = {}) {
      // The caller's id goes first, then the one in the ask, then one heard on the socket, which
      // helps when the ask was read before its delivery arrived.
      const deliveryId =
        given ?? asked.targets.find(({ id }) => id === targetId)?.delivery?.id ?? arriving.of(targetId);
      if (!deliveryId) throw new HostError('[teammate-agent] no delivery', 'NO_DELIVERY');
      // Older programs can't look up one delivery, so their whole list is searched.
      const held = bridge.receivedFind
        ? await bridge.receivedFind(deliveryId)
        : (await bridge.received()).find((file) => file.deliveryId === deliveryId);
      // Fetched only if the computer doesn't hold it yet, so asking twice doesn't receive it
      // twice.
      const file = held ?? (await bridge.receive(deliveryId));
      // Also checked for a file that was already held: it must belong to this ask and come from
      // the person this target stands for, or it isn't handed out.
      if (file.askId === asked.id && file.from === senderOf(asked, targetId)) return file;
      throw new HostError('[teammate-receive] not from whom it was asked', 'KEY_CHANGED');
    },
    /** What was asked for here lies among the downloads already. */
    async save(file) {
      // A held file is handed to the program to keep. Files that aren't held, and older programs,
      // take the ordinary download.
      if (file.isHeld && bridge.keepReceived) await bridge.keepReceived(file.deliveryId);
      else download(file);
    },
    ...receivedPreviews(bridge),
    ...candidatePreviews({ ...bridge, candidateThumbnail: offeredPicture(bridge, w3) }, deviceId),
    ...files,
    ...covering(w3, files.candidateFile),

    settings: bridge.settings,
    setSettings: bridge.setSettings,
    setPaused: bridge.setPaused,
    agentStatus: bridge.status,
    async setTeamAutoSend(workspaceId, on) {
      const body = { autoSendAllowed: on };
      await (await line())('PATCH /teammate/workspaces/:workspace', { workspace: workspaceId }, { body });
    },

    async myDevices() {
      // The service knows the person's other devices too; without an account this computer is the
      // only one to list.
      if (me) return (await ask('GET /teammate/devices', {})).devices;
      const here = await deviceNow();
      return here ? [here] : [];
    },
    deviceChain: () => agentChain(w3, bridge),
    keyWarnings: () => warnings,
    // Filtered at each read, as `readNotices` may bring a snoozed notice back into the list.
    deviceNotices: () => notices.filter(({ deviceId }) => !snoozed.has(deviceId)),
    async trustKey(deviceId, shownCode) {
      await bridge.trustKey(deviceId, shownCode);
      // Waits for the fresh lists, so the warning just settled isn't shown again from memory.
      await readNotices();
    },
    async confirmDevice(deviceId) {
      const notice = noticeOf(deviceId);
      // A notice about tab reach is answered by its own call. For the others the safety code kept
      // with the notice goes along, so what is confirmed is the key that the notice was about.
      if (notice?.tabReach) await bridge.tabReach(deviceId, true);
      else await bridge.confirmOwnDevice(deviceId, notice?.safetyCode);
      // Removed only after the bridge agreed; a failure leaves the notice to be answered again.
      drop(deviceId);
    },
    async rejectDevice(deviceId) {
      await bridge.rejectDevice(deviceId);
      drop(deviceId);
    },
    async dismissDeviceNotice(deviceId) {
      // Dismissing a tab reach notice refuses it, and one that needs confirming stays until it is
      // confirmed or rejected. Any other is put away, and a standing one is also snoozed because
      // later reads would return it.
      const notice = noticeOf(deviceId);
      if (notice?.tabReach) await bridge.tabReach(deviceId, false);
      else if (notice?.needsConfirm) return;
      else {
        if (notice?.standing) snoozed.add(deviceId);
        // Without this method the notice just leaves the list in memory, and a later read may
        // bring it back.
        if (notice && bridge.acknowledgeDevice) await bridge.acknowledgeDevice(notice.userId, deviceId);
      }
      drop(deviceId);
    },
    async signOutDevice(options) {
      await bridge.signOutDevice(options);
      // Emptied so that the next `line` asks for the status afresh and sees that this computer has
      // left.
      device = null;
      status = null;
    },

    folders: bridge.folders,
    addFolder: bridge.addFolder,
    updateFolder: bridge.updateFolder,
    removeFolder: bridge.removeFolder,
    suggestFolders: bridge.suggestFolders,
    shareSuggestedFolder: bridge.shareSuggestedFolder,
    trySearch: async (text, options) =>
      (await w3.invoke('w3:mine:trySearch', [text, options]).catch((error) => {
        throw restoreBridgeError(error);
      })) as TriedSearch,
    copySecret: (text) => copySecret(text),
    ...(me && blocking(ask)),
    sentHere: async () => (await w3.invoke('w3:sent:list')) as SentItem[],
    async sealPinTo(pin) {
      await w3.invoke('w3:people:meet', pin);
      return null;
    },

    // Lets go of both sources first; an event still waiting for its notices then finds no hearers.
    end() {
      offBridge();
      offSocket();
      hearers.clear();
    },
  };
}

/** Older answers have a single one. */
function sealedOffers({ target }: ReceivedAsk): { agentDeviceId?: unknown; offer?: unknown }[] {
  // `offers` wins where it is present, even if empty. A single `offer` becomes a list of one, and
  // with neither the list is empty, which `openOffer` reports as "none" when nothing was opened.
  type Sealed = { agentDeviceId?: unknown; offer?: unknown };
  const { offers, offer } = target as { offers?: Sealed[]; offer?: Sealed };
  return offers ?? (offer ? [offer] : []);
}
