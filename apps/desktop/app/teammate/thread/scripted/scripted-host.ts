// A host that plays what a case lays down, without a service: for tests in the browser and for /__kit. It answers from its
// script, changes it as a service would, and notes what it was asked for.
import type { AskDecision, ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { OfferOpenState } from '#shared/teammate/records/offers.ts';
import type {
  DeviceNotice,
  KeyWarning,
  TeammateDevice,
  TeammatePerson,
  TeammateWorkspaceView,
} from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import {
  ADA,
  BEN,
  CHIARA,
  COMPUTER,
  device,
  HERE,
  person,
  receivedFile,
  sentAsk,
  target,
  WORKSPACE,
} from './records.ts';

/**
 * The whole state of the host. Methods read it anew on each call, so a list that is replaced here
 * shows up with the next read, without a new host.
 */
export interface Script {
  workspaces: TeammateWorkspaceView[];
  people: TeammatePerson[];
  devices: TeammateDevice[];
  sent: TeammateAsk[];
  received: ReceivedAsk[];
  /** By target. One that isn't here has no offer. */
  offers: Record<string, OfferOpenState>;
  /** By delivery. One that isn't here is a text. */
  files: Record<string, ReceivedFile>;
  folders: FolderRule[];
  keyWarnings: KeyWarning[];
  deviceNotices: DeviceNotice[];
}

/**
 * Tests drive it from outside: they lay down a state, press something on the screen, and compare
 * `calls` with what they expected.
 */
export interface ScriptedHost extends TeammateHost {
  script: Script;
  /** What was asked for so far, such as ["decide", "send", "lease-target", "ref"]. */
  calls: unknown[][];
  /** Something happens elsewhere: the screens read everything anew. */
  change(change: Partial<Script>): void;
  /**
   * Passes a single event on and leaves the script as it is, so whatever the event announces has
   * to be put into the script first.
   */
  tell(event: TeammateHostEvent): void;
}

const TEAM: TeammateWorkspaceView = { id: WORKSPACE, name: 'Harbour Studio', kind: 'STANDARD', enabled: true };

/**
 * Hosts that aren't given a list of their own share these very arrays and objects, since they are
 * spread one level deep. So the methods below put a new list in place of the old one; a push into
 * it would leak into the next host.
 */
const EMPTY: Script = {
  workspaces: [TEAM],
  people: [person(ADA.userId, ADA.displayName, { isMe: true }), BEN, CHIARA],
  devices: [
    device(COMPUTER, 'Ada’s computer'),
    device(HERE, 'Chrome', { kind: 'client', platform: 'web', confirmedBy: [COMPUTER] }),
  ],
  sent: [],
  received: [],
  offers: {},
  files: {},
  folders: [],
  keyWarnings: [],
  deviceNotices: [],
};

/** `members` take the place of the host's own: one that fails, one that waits, or undefined for a host without it. */
export function scriptedHost(given: Partial<Script> = {}, members: Partial<TeammateHost> = {}): ScriptedHost {
  // A copy, so that later assignments stay with this host. A key that is given replaces the
  // default as a whole: given `people` don't join Ada, Ben and Chiara.
  const script: Script = { ...EMPTY, ...given };
  const calls: unknown[][] = [];
  const hearers = new Set<(event: TeammateHostEvent) => void>();
  const tell = (event: TeammateHostEvent): void => {
    // Goes over a copy, because a hearer may subscribe or unsubscribe while it is being told.
    for (const hear of [...hearers]) hear(event);
  };
  const change = (news: Partial<Script>): void => {
    // Written into the same object, which the methods below and the caller's `script` both hold.
    // It comes before the event, so that whoever reads on hearing it finds the new state.
    Object.assign(script, news);
    tell({ type: 'resync', reason: 'reconnect' });
  };
  const note = (...call: unknown[]): void => void calls.push(call);

  const host: TeammateHost = {
    caps: { shareFolders: true, searchesHere: true, savesToDisk: false, startAtLogin: false },
    subscribe(hear) {
      hearers.add(hear);
      // Comes at once, before `subscribe` has returned, so a hearer can't rely on having its way
      // to unsubscribe by then.
      hear({ type: 'connection', connected: true });
      return () => void hearers.delete(hear);
    },
    me: async () => ({ ...ADA, avatarUrl: null }),
    workspaces: async () => script.workspaces,
    ensureDevice: async () => ({ id: HERE, name: 'Chrome', platform: 'web' }),
    people: async () => script.people,

    async ask({ scope, toUserId, text }) {
      note('ask', scope, toUserId, text);
      // Nobody is found for an id that isn't among the people. The target then gets no owner from
      // here, and the ask is made all the same.
      const asked = script.people.find(({ userId }) => userId === toUserId);
      // Counted from the list: the first ask in an empty script is `ask-1`, with the target
      // `ask-1-target`. Taking an ask back keeps it in the list, so its number isn't given out
      // again.
      const id = `ask-${script.sent.length + 1}`;
      const side = target(
        `${id}-target`,
        asked && { ownerId: asked.userId, ownerName: asked.displayName, delivered: asked.online },
      );
      const ask = sentAsk(id, text, { scope, createdAt: new Date().toISOString(), targets: [side] });
      // The newest comes first.
      script.sent = [ask, ...script.sent];
      return ask;
    },
    // `box` is itself the name of the script's list, `sent` or `received`.
    askById: async (askId, box) => script[box].find(({ id }) => id === askId) ?? null,
    sent: async () => script.sent,
    received: async () => script.received,
    async cancel(askId) {
      note('cancel', askId);
      // The ask stays, with another status. An unknown id changes nothing, though the call has
      // been noted.
      script.sent = script.sent.map((ask) => (ask.id === askId ? { ...ask, status: 'CANCELLED' } : ask));
    },

    openOffer: async ({ target: { id } }) => script.offers[id] ?? { state: 'none' },
    async lookAgain({ target: { id } }, words) {
      note('lookAgain', id, words ?? null);
      return { at: new Date().toISOString() };
    },
    async decide({ target: { id } }, decision, ref, _offer, answer) {
      // What is absent is left out and not noted as undefined: a plain decision reads ["decide",
      // "send", "t1"], and one with a ref has a fourth entry.
      note('decide', decision, id, ...(ref ? [ref] : []), ...(answer ? [answer] : []));
      settle(id, decision);
      return 'done';
    },
    async decideMany(targetId, refs, mode) {
      note('decideMany', targetId, refs, mode);
      // The mode is only noted; for the script, the target counts as sent either way.
      settle(targetId, 'send');
    },
    async schedule({ target: { id } }, at) {
      note('schedule', id, at);
    },
    async sendChosenFiles(targetId, files) {
      // Just the names are noted, one entry per file, so that a test can compare them without the
      // files themselves.
      note('sendChosenFiles', targetId, ...files.map(({ name }) => name));
      settle(targetId, 'send');
    },

    async receive(_ask, _target, options) {
      const deliveryId = options?.deliveryId ?? '';
      // A delivery that the script has no file for still brings one, named `Lease.txt`.
      return script.files[deliveryId] ?? receivedFile(deliveryId, 'Lease.txt');
    },
    async save({ name }) {
      note('save', name);
    },
    ownsCandidate: ({ agentDeviceId }) => agentDeviceId === COMPUTER,

    async setSettings(patch) {
      note('setSettings', patch);
    },
    async setPaused(on) {
      note('setPaused', on);
    },
    myDevices: async () => script.devices,
    keyWarnings: () => script.keyWarnings,
    deviceNotices: () => script.deviceNotices,
    async trustKey(deviceId) {
      note('trustKey', deviceId);
    },
    async confirmDevice(deviceId) {
      note('confirmDevice', deviceId);
    },
    async rejectDevice(deviceId) {
      note('rejectDevice', deviceId);
    },
    async dismissDeviceNotice(deviceId) {
      note('dismissDeviceNotice', deviceId);
    },
    async signOutDevice() {
      note('signOutDevice');
    },

    async addFolder() {
      note('addFolder');
      // No folder comes of it, and the script stays as it is. A test that needs one passes its own
      // `addFolder` among the members.
      return null;
    },
    async updateFolder(path, patch) {
      note('updateFolder', path, patch);
      // The path has to be that of a folder in the script.
      const before = script.folders.find((folder) => folder.path === path)!;
      const folder = { ...before, ...patch };
      // Found again by identity, so the folder keeps its place in the list.
      script.folders = script.folders.map((one) => (one === before ? folder : one));
      return folder;
    },
    folders: async () => script.folders,
  };

  // Marks a received target as decided, for the methods above that send or decline. It tells the
  // hearers nothing: a test that wants the screens to read again calls `change` or `tell`.
  function settle(targetId: string, decision: AskDecision): void {
    // Whatever isn't `send` counts as declined.
    const status = decision === 'send' ? 'SENT' : 'DECLINED';
    const decidedAt = new Date().toISOString();
    script.received = script.received.map((ask) =>
      ask.target.id === targetId ? { ...ask, target: { ...ask.target, status, decidedAt } } : ask,
    );
  }

  // The order matters: members replace the host's own methods, even with undefined, while the four
  // last ones can't be replaced. A method that is replaced no longer notes its calls by itself.
  return Object.assign(host, members, { script, calls, change, tell });
}
