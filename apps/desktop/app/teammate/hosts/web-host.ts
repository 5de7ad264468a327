// The teammate in a plain browser or on a phone: over the service's routes and socket, with a key of this browser's own. It
// asks, answers and receives; it shares no folders, since nothing here would search them.

import { errCode } from '#shared/crypto/err-code.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { type AskTeammate, teammateAsker } from '#shared/teammate/ask-service.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { sealConnectionPinWithKey } from '#shared/teammate/sealed/opening/connection-pin.ts';
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import type { KeyValueStore } from '../../core/asks/key-value-store.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { DeviceMarker } from '../devices/device-marker.ts';
import { createMyDevices, type MyDevicesOptions } from '../devices/my-devices.ts';
import type { PhoneKeyStore } from '../devices/phone-key-store.ts';
import { browserDevice } from '../devices/this-device.ts';
import { reportBody } from '../model/stores/use-report.ts';
import { reportDays, useCounts } from '../model/stores/use-tally.ts';
import { candidateAsFile, isOwnCandidate } from '../transfer/previews/candidate-previews.ts';
import type { ReceivingDevice } from '../transfer/receive-delivery.ts';
import { prewarmDecryptWorker } from '../transfer/warm-worker.ts';
import { blocking } from './blocking.ts';
import type { BrowserAgent } from './browser-agent.ts';
import { workspacesFromConfig } from './config.ts';
import { HostError } from './host-errors.ts';
import type { TeammateHost, TeammateHostCaps } from './teammate-host.ts';
import { webAsks } from './web-asks.ts';
import { webDecisions } from './web-decisions.ts';
import { arrivingDeliveries, hostEventOf, type SocketEvent } from './web-events.ts';
import { webFiles } from './web-files.ts';
import type { WebLine } from './web-line.ts';
import { trustedAgents, webOffers } from './web-offers.ts';
import { webPeople } from './web-people.ts';
import { webPins } from './web-pins.ts';

/**
 * What differs between a plain browser and the phone program is passed in here. Members left out
 * narrow what the host can do: without `eraseKept`, for example, signOutDevice() refuses to erase
 * what was learned.
 */
export interface WebHostOptions {
  /** Puts a question below "/api/v1". */
  api(method: string, path: string, body?: unknown): Promise<unknown>;
  fetchRaw: FetchRaw;
  /** The teammate's events of the service's socket. */
  onSocketEvent(hear: (event: SocketEvent) => void): () => void;
  store: KeyValueStore;
  native?: PhoneKeyStore | null;
  me: { userId: string };
  takeWorker?: ReceivingDevice['takeWorker'];
  webauthn?: MyDevicesOptions['webauthn'];
  marker?: DeviceMarker;
  /** This browser keeps what it learns. */
  browserKeeps?: boolean;
  /** The phone program keeps what it learns. */
  phoneKeeps?: boolean;
  /** Answers whether all of that is gone. */
  eraseKept?(): Promise<boolean>;
}

export interface WebHost extends TeammateHost {
  /** Null takes the last one away. */
  attachAgentDelegate(agent: BrowserAgent | null): void;
  end(): void;
}

const log = createLogger('teammate');

/**
 * The parts are built in the order in which they need each other: the device and the pins, then
 * the log of devices, then the `line` that hands them all to the asks, offers and files. The state
 * of an attached agent lives in this closure, so each call makes an independent host.
 */
export function createWebHost(options: WebHostOptions): WebHost {
  const { fetchRaw, store, native, webauthn, takeWorker, marker } = options;
  const { userId } = options.me;
  // Every question of the host passes through here. The error is thrown on in any case; a
  // 'DeviceUnknown' also makes the device check itself again. `device` is declared further down,
  // which works because no question is put before it exists.
  const api: WebHostOptions['api'] = async (...question) => {
    try {
      return await options.api(...question);
    } catch (error) {
      // The person has removed this browser elsewhere while it was open.
      if (refusalOf(error) === 'DeviceUnknown') device.recheck();
      throw error;
    }
  };
  const ask: AskTeammate = teammateAsker(api);
  const hearers = new Set<(event: TeammateHostEvent) => void>();
  const tell = (event: TeammateHostEvent) => {
    // Goes over a copy, so that hearers may subscribe or leave while an event is being told. One
    // that is added meanwhile first hears the next event.
    for (const hear of [...hearers]) hear(event);
  };

  const device = browserDevice({ userId, store, native: native ?? null, ask, ...(marker && { marker }) });
  const pins = webPins({
    userId,
    store,
    tell,
    here: async () => (await device.atHand())?.id ?? null,
    async signOut(deviceId) {
      await ask('DELETE /teammate/devices/:device', { device: deviceId });
    },
  });
  const chain = createMyDevices({
    userId,
    store,
    api,
    async device() {
      const { id: deviceId, platform, publicKey, key } = await device.get();
      return { deviceId, platform, publicKey, key };
    },
    webauthn: webauthn ?? null,
  });
  const line: WebLine = {
    userId,
    ask,
    device,
    pins,
    chain,
    // The devices are pinned before they are returned. trustedAgents() relies on this when it
    // loads the pins right after. The entries get this person's userId, by which a pin is later
    // matched to its owner.
    async mine() {
      const { devices } = await ask('GET /teammate/devices', {});
      await pins.notePins(devices.map((one) => ({ ...one, userId })));
      return devices;
    },
    received: new Map(),
    opened: new Map(),
    searches: new Set(),
  };

  const arriving = arrivingDeliveries();
  let isConnected = false;
  // Events without a counterpart for the host are dropped. The connection state is noted before
  // the hearers are told, so someone who subscribes during the telling already finds it right.
  const offSocket = options.onSocketEvent((heard) => {
    const event = hostEventOf(heard);
    if (!event) return;
    if (event.type === 'connection') isConnected = event.connected;
    // A worker is warmed up when a delivery is on its way, unless the caller brings its own
    // through `takeWorker`.
    if (arriving.note(event) && !takeWorker) prewarmDecryptWorker();
    tell(event);
  });

  const people = webPeople(line);
  const offers = webOffers(line);
  const files = webFiles(line, {
    fetchRaw,
    arriving: arriving.of,
    people,
    tell,
    ...(takeWorker && { takeWorker }),
  });

  let agent: BrowserAgent | null = null;
  let mine: MineHost | undefined;
  let offAgent: (() => void)[] = [];

  function caps(): TeammateHostCaps {
    const { shareFolders = false, searchesHere = false, keepsLearning, learnPlace } = agent?.caps ?? {};
    // The phone decides first, then an attached agent, then the browser. With `phoneKeeps` the
    // place is 'phone' whatever the agent says; an agent that keeps learning but names no place
    // gives 'browser'; an agent that keeps nothing gives no place, even if `browserKeeps` is set.
    const place = options.phoneKeeps
      ? 'phone'
      : agent
        ? keepsLearning && (learnPlace ?? 'browser')
        : options.browserKeeps && 'browser';
    const here = { shareFolders, searchesHere, savesToDisk: false, startAtLogin: false };
    return place ? { ...here, keepsLearning: true, learnPlace: place } : here;
  }

  // Another agent may be attached while one of these answers is awaited. Each answer is therefore
  // told only if its agent is still the current one, or old folders would replace the new ones.
  // When the status fails, folders already told stay as they are.
  async function tellFolders(of: BrowserAgent): Promise<void> {
    try {
      const folders = await of.folders();
      if (agent === of) tell({ type: 'folders', folders });
      const status = await of.status?.();
      if (status && agent === of) tell({ type: 'status', status });
    } catch (error) {
      log.warn('[teammate-host] delegate folders failed', { code: errCode(error) });
    }
  }

  return {
    get mine() {
      if (!agent?.caps.searchesHere) return undefined;
      // Made on first use and kept, so repeated reads give the same object. attachAgentDelegate()
      // clears it, since it belongs to one agent.
      mine ??= agent.mine();
      return mine;
    },
    get caps() {
      return caps();
    },
    subscribe(hear) {
      hearers.add(hear);
      // The line may have been there before the screen.
      if (isConnected) hear({ type: 'connection', connected: true });
      return () => void hearers.delete(hear);
    },
    async me() {
      const { displayName, avatarUrl } = await ask('GET /teammate/account', {});
      return { userId, displayName, avatarUrl };
    },
    async workspaces() {
      // Passed as a function, so the older route is asked only if the configuration calls for it.
      const legacy = async () => ({ workspaces: await api('GET', '/workspaces') });
      return workspacesFromConfig(await ask('GET /teammate/config', {}), legacy);
    },
    async ensureDevice() {
      const { id, name, platform, publicKey } = await device.get();
      // Not awaited: the device is returned without waiting for the report of use. The module for
      // the surface is loaded only when there is a day to report.
      void reportDays(async (day, counts) => {
        const { surfaceHere } = await import('../phone/first-run/setup-here.ts');
        const body = reportBody({ ...(await surfaceHere()), counts, deviceId: id, day });
        await ask('POST /teammate/devices/:device/use', { device: id }, { body });
      });
      return { id, name, platform, safetyCode: safetyCode(publicKey) };
    },
    setUpDeviceAgain: device.setUpAgain,
    people,
    ...webAsks(line),
    openOffer: offers.openOffer,
    // An attached agent is asked directly by the target's id, with an empty string for missing
    // words. Without one the request goes through the service to the person's computers.
    lookAgain: (asked, words) =>
      agent ? agent.lookAgain(asked.target.id, words ?? '') : offers.lookAgain(asked, words),
    ...webDecisions(line),
    ...files.calls,
    ...blocking(ask),

    async setSettings({ deviceName }) {
      if (deviceName === undefined) return;
      // Trimmed before it is cut, so that blanks at the start don't use up the permitted length.
      await device.rename(cutWhole(deviceName.trim(), TEAMMATE_LIMITS.deviceNameMax));
    },
    useCounts,
    async signOutDevice({ eraseLearned = false } = {}) {
      // Erasing comes first because signing out can't be taken back here. A missing `eraseKept`
      // counts like a false answer and throws; without `eraseLearned` it is not even asked.
      if (eraseLearned && !(await options.eraseKept?.())) {
        throw new HostError('[teammate-host] what was learned is still here', 'NOT_ERASED');
      }
      // If signing out fails, the lines below don't run, and the files and opened lists of this
      // page stay usable.
      await device.signOut();
      await files.forget();
      line.received.clear();
      line.opened.clear();
      log.info('[teammate-device] signed out of this device');
    },

    myDevices: line.mine,
    deviceChain: () => chain,
    keyWarnings: pins.keyWarnings,
    // The agent of this very tab would otherwise be announced to the person as a new device. Its
    // notice is left out of the answer and acknowledged in the background; if that fails, it is
    // logged and tried again at the next call.
    deviceNotices() {
      const all = pins.deviceNotices();
      const own = agent && all.find(({ deviceId }) => deviceId === agent?.deviceId);
      if (!own) return all;
      void pins
        .acknowledge(own.deviceId)
        .catch((error) => log.warn('[teammate-pins] own tab not acknowledged', { code: errCode(error) }));
      return all.filter((notice) => notice !== own);
    },
    trustKey: pins.trustKey,
    confirmDevice: pins.acknowledge,
    dismissDeviceNotice: pins.acknowledge,
    rejectDevice: pins.rejectDevice,

    async addFolder() {
      throw new HostError('[teammate-host] a browser shares no folders', 'NO_FOLDER_PICKER');
    },
    async updateFolder() {
      throw new HostError('[teammate-host] a browser shares no folders', 'NO_FOLDER_PICKER');
    },

    ownsCandidate: (candidate) => isOwnCandidate(candidate, agent?.deviceId ?? null),
    async candidateFile(candidate) {
      // Null when no agent is attached, when it can't give files, or when the candidate lies on
      // another device. A failed read ends as null as well, so the caller has one case to handle.
      if (!agent?.candidateFile || !isOwnCandidate(candidate, agent.deviceId)) return null;
      try {
        const found = await agent.candidateFile(candidate.ref);
        return found && candidateAsFile(candidate.ref, found);
      } catch (error) {
        if (log.isEnabled('debug')) log.debug('[teammate-candidate] no file', { code: errCode(error) });
        return null;
      }
    },

    // The old agent's listeners go before the new one is set, so its results can't mix with those
    // of its successor. With null the hearers get an empty list of folders, which clears what they
    // had from the last agent.
    attachAgentDelegate(next) {
      for (const off of offAgent) off();
      offAgent = [];
      agent = next;
      mine = undefined;
      log.info('[teammate-host] browser agent', { attached: Boolean(next) });
      if (!next) return tell({ type: 'folders', folders: [] });
      offAgent = [
        next.onMineResults((result) => tell({ type: 'mine-results', result })),
        next.onFolders(() => void tellFolders(next)),
      ];
      // Asked once right away, without waiting for the agent's first change of folders.
      void tellFolders(next);
    },

    async sealPinTo(pin, except) {
      const here = await device.get();
      const { trusted } = await trustedAgents(line);
      // This device comes first and is filtered from the others so that it isn't there twice. With
      // A here, A, B and C trusted and C in `except`, the pin is sealed to A and B.
      const to = [here, ...trusted.filter(({ id }) => id !== here.id)].filter(({ id }) => !except.has(id));
      // This device believes it from now on.
      const inviter = { id: pin.deviceId, userId: pin.userId, publicKey: pin.publicKey };
      await pins.notePins([inviter]);
      // Null means that there was nobody to seal to. The inviter is pinned here all the same,
      // since that happened above.
      if (!to.length) return null;
      return sealConnectionPinWithKey({ pin, sender: { deviceId: here.id, key: here.key }, devices: to });
    },

    end() {
      offSocket();
      for (const off of offAgent) off();
      hearers.clear();
      void files.forget();
    },
  };
}

/**
 * Reads `error.data.error` from anything that may be thrown. Object() turns null and undefined
 * into an empty object, so neither a bare string nor an error without data throws here; they give
 * undefined.
 */
function refusalOf(error: unknown): unknown {
  return Object(Object(error).data).error;
}
