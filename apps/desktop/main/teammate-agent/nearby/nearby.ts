// Files from the person's other computers in the same network, without the service between them. Only devices that they have
// confirmed are shown and answered, and private files stay where they are: nobody at this computer could be asked.
import { randomUUID } from 'node:crypto';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { finished } from 'node:stream/promises';
import { errCode } from '#shared/crypto/err-code.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import type { NearbyFile, NearbyFound, NearbyGot, NearbyState } from '#shared/teammate/records/nearby.ts';
import { streamHeader } from '#shared/teammate/transfer/stream-header.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { sealApart } from '../carrying/apart.ts';
import { LONG_BYTES } from '../carrying/carry.ts';
import { sealHere } from '../sending/seal-here.ts';
import { type Announcer, announce } from './announce.ts';
import { type Pair, pairsWith } from './pair-secrets.ts';
import { saveStream } from './save-stream.ts';
import { type Asked, askOver, hearQuestion } from './sealed-line.ts';

const MOST_HITS = 30;
const TEXT_CHARS = 500;
/**
 * Counted from the last activity on a socket, not from its start: a long file may take longer than
 * this as long as its bytes move.
 */
const SILENCE_MS = 30_000;
const MOST_LINES = 8;
/** Devices come and go, and may be removed at any moment. */
const KNOWN_MS = 60_000;

export interface Nearby {
  state(): Promise<NearbyState>;
  start(): Promise<NearbyState>;
  stop(): Promise<NearbyState>;
  search(peer: string, text: string): Promise<NearbyFound>;
  fetch(peer: string, ref: string): Promise<NearbyGot>;
  show(savedId: string): Promise<void>;
  /** Was it on when the program ended, it is again. */
  resume(): Promise<void>;
}

interface Kept {
  on: boolean;
  /** The person's other computers, with the keys that were trusted last. */
  devices: { id: string; name: string; publicKey: string }[];
}

interface Running {
  server: Server;
  announcer: Announcer;
  timer: NodeJS.Timeout;
}

/** `via` is the address of the one network to use; all of them by default. */
export async function makeNearby(core: AgentCore, { via }: { via?: string } = {}): Promise<Nearby> {
  const { device, settings, log, desk } = core;
  const kept = await core.store<Kept>('nearby', { on: false, devices: [] });
  // Paths by a random id, so a window can name only what a fetch has given it. They are held in
  // memory alone: after a restart, show answers FILE_GONE for older ids.
  const saved = new Map<string, string>();
  /** What was found here for another computer, and holds nothing private: by the ref, the digest with which that is so. */
  const free = new Map<string, string>();
  let known: Pair[] = [];
  // Holds the promise, not its result, so a second start joins one that is still under way.
  let running: Promise<Running> | null = null;

  /** Without the service, those that were known last still are. */
  async function readPairs(): Promise<void> {
    try {
      // A device has to be in both lists: `mine` gives name and kind, `offerTo` the key. This
      // computer itself and whatever is no agent are left out.
      const mine = await core.devices.mine();
      const trusted = new Map((await core.devices.offerTo()).map(({ id, publicKey }) => [id, publicKey]));
      kept.value.devices = mine.flatMap(({ id, name, kind }) => {
        const publicKey = trusted.get(id);
        return publicKey && kind === 'agent' && id !== device.id ? [{ id, name, publicKey }] : [];
      });
      await kept.keep();
    } catch (error) {
      log.debug('[nearby] devices not read', { code: errCode(error) });
    }
    // Also runs after a failure, then with the devices kept last. The array is replaced, not
    // changed, and server and announcer get functions that read it, so both see the new pairs at
    // their next look.
    known = pairsWith(kept.value.devices, device.boxSecretKey);
  }

  /** Nobody while the person's other devices may not ask this computer. */
  const answered = (): readonly Pair[] => (settings.ownReach === 'off' || settings.paused ? [] : known);

  async function run(): Promise<Running> {
    // Comes first because the announcer speaks as soon as it is there, and says nothing without
    // pairs; the others would then hear of this computer only one interval later.
    await readPairs();
    const server = createServer((socket) => {
      socket.setTimeout(SILENCE_MS, () => socket.destroy());
      socket.on('error', () => {});
      // `answered` goes along as a function and is read once the question is there, so a pause or
      // a removed device counts for connections already open. At the end, destroySoon lets what
      // was written go out before it closes.
      hearQuestion(socket, device.boxPublicKey, answered)
        .then((asked) => asked && answer(asked, socket))
        .catch((error) => log.debug('[nearby] not answered', { code: errCode(error) }))
        .finally(() => socket.destroySoon());
    });
    server.maxConnections = MOST_LINES;
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      // Port 0 lets the system choose a free one, which the announcer then tells the others.
      server.listen(0, via, resolve);
    });
    server.unref();
    try {
      const { port } = server.address() as { port: number };
      const announcer = await announce({
        publicKey: device.boxPublicKey,
        port,
        // All known pairs, even while nobody is answered: this computer still hears the others and
        // can ask them, and isOpen only keeps it from speaking.
        pairs: () => known,
        isOpen: () => answered().length > 0,
        via,
      });
      return { server, announcer, timer: setInterval(readPairs, KNOWN_MS).unref() };
    } catch (error) {
      // Nobody else holds this server yet, so without the close it would go on listening after a
      // failed start.
      server.close();
      throw error;
    }
  }

  // `running` is cleared before the wait, so a start that comes meanwhile builds its own and
  // doesn't join the one that ends. A start still under way is waited for and then closed; a
  // failed one leaves nothing to close.
  async function end(): Promise<void> {
    const ending = running;
    running = null;
    const last = await ending?.catch(() => null);
    if (!last) return;
    clearInterval(last.timer);
    last.announcer.end();
    last.server.close();
  }

  async function answer({ question, answer: say }: Asked, socket: Socket): Promise<void> {
    const { search, fetch } = Object(question) as { search?: unknown; fetch?: unknown };
    if (typeof search === 'string') return say({ files: await filesFor(search.slice(0, TEXT_CHARS)) });
    if (typeof fetch !== 'string') return;
    // A ref is answered only after a search has put it into `free`; any other is GONE, just like a
    // file that can't be read any more. The digest handed to the seal is the one from that search,
    // when the file was judged, not one from now.
    const sha256 = free.get(fetch);
    const file = sha256 ? await core.search.read(fetch) : null;
    if (!file || !sha256) return say({ refused: 'GONE' });
    const key = newFileKey();
    const header = streamHeader([file], { askId: 'nearby', targetId: 'nearby' });
    const { path, sizeBytes } = file;
    const seal = sizeBytes < LONG_BYTES ? sealHere : sealApart;
    const { read, reuse } = seal({ key, header, toSeal: [{ path, sizeBytes, sha256 }] });
    // The file's fresh key travels inside the sealed answer, so only the asker learns it. It has
    // to go before the first part, as the asker reads one line and takes all that follows for the
    // file.
    say({ key: Buffer.from(key).toString('base64') });
    for await (const part of read()) {
      if (socket.destroyed) return;
      // A part is given back only in the callback of write, when the socket no longer needs it. A
      // false from write means waiting for `drain`; `close` ends the wait too, or an asker that
      // has gone would hold this loop forever.
      if (!socket.write(part, () => reuse(part)))
        await new Promise((resolve) => socket.once('drain', resolve).once('close', resolve));
    }
    socket.end();
    await finished(socket).catch(() => {});
  }

  async function filesFor(text: string): Promise<NearbyFile[]> {
    const ask = await core.search.understand(text, new Date().toISOString());
    // The limit counts before private files are taken out: of 30 found with 4 private ones, 26 are
    // shown.
    const found = await core.search.find(ask, { folders: core.folders.list(), limit: MOST_HITS });
    const shown = found.filter(isFree);
    // Refs of earlier searches stay valid, and one that is found again gets its newer digest.
    for (const { ref, sha256 } of shown) free.set(ref, sha256);
    return shown.map(({ ref, name, folder = '', sizeBytes = 0 }) => ({ ref, name, folder, size: sizeBytes }));
  }

  async function ask<Answer>(
    peer: string,
    question: object,
    take: (answer: Record<string, unknown>, socket: Socket) => Promise<Answer>,
  ): Promise<Answer> {
    const place = (await running)?.announcer.places().get(peer);
    const pair = known.find(({ id }) => id === peer);
    // Needs both an address heard lately and a known key. While nearby is off there are no places,
    // so everybody is AWAY.
    if (!place || !pair) throw new AgentError('AWAY', 404);
    const socket = connect({ host: place.address, port: place.port });
    socket.setTimeout(SILENCE_MS, () => socket.destroy());
    socket.on('error', () => {});
    try {
      const answer = await askOver(socket, device.boxPublicKey, pair, question);
      // The await matters: without it, `finally` would destroy the socket while a fetch still
      // reads the file from it.
      return await take(Object(answer), socket);
    } finally {
      socket.destroy();
    }
  }

  async function state(): Promise<NearbyState> {
    const places = (await running?.catch(() => null))?.announcer.places();
    // Kept devices that aren't heard now are left out; while it is off, the list is empty.
    const here = kept.value.devices.filter(({ id }) => places?.has(id));
    const peers = here.map(({ id, name }) => ({ id, name }));
    return { on: running !== null, peers };
  }

  async function turn(on: boolean): Promise<NearbyState> {
    if (!on) await end();
    else {
      running ??= run();
      const begun = running;
      await begun.catch((error) => {
        // After a stop and a new start in the meantime, `running` holds a newer promise, which has
        // to stay.
        if (running === begun) running = null;
        throw error;
      });
    }
    // Reached only when the start has worked. A failed resume thus leaves the kept wish on, and
    // the next one tries again.
    kept.value.on = on;
    await kept.keep();
    return state();
  }

  // Calls end() and not turn(false), so what is kept stays on and resume() can bring it back.
  core.ended.addEventListener('abort', () => void end());
  return {
    state,
    start: () => turn(true),
    stop: () => turn(false),
    search: (peer, text) =>
      ask(peer, { search: text }, async ({ files }) => ({
        files: (Array.isArray(files) ? files : []).flatMap(fileIn),
      })),
    fetch: (peer, ref) =>
      ask(peer, { fetch: ref }, async ({ key, refused }, socket) => {
        if (typeof key !== 'string') throw new AgentError(refused === 'GONE' ? 'FILE_GONE' : 'DECLINED', 404);
        const place = await core.folder('nearby');
        // The answer's line has been taken off the socket already, so what is left to read is the
        // sealed file alone.
        const path = await saveStream(socket, Buffer.from(key, 'base64'), { place, downloads: desk.downloads });
        const savedId = randomUUID();
        saved.set(savedId, path);
        return { savedId, name: path.split(/[\\/]/).at(-1)! };
      }),
    async show(savedId) {
      const path = saved.get(savedId);
      if (!path) throw new AgentError('FILE_GONE', 404);
      await desk.showInFolder(path);
    },
    async resume() {
      if (kept.value.on) await turn(true);
    },
  };
}

/** What nobody has read yet may be private. */
function isFree({ sensitive, partial, sha256 }: FoundFile): boolean {
  // Anything flagged, or read only in part, stays back; a missing `sensitive` counts as nothing
  // flagged.
  return !sensitive?.length && !partial && sha256 !== '';
}

/** Another computer may run another version. */
function fileIn(given: unknown): NearbyFile[] {
  // Without a ref it couldn't be fetched, and without a name not be shown, so such an entry is
  // dropped; a malformed folder or size only falls back to a default.
  const { ref, name, folder, size } = Object(given) as Record<keyof NearbyFile, unknown>;
  if (typeof ref !== 'string' || typeof name !== 'string') return [];
  return [
    { ref, name, folder: typeof folder === 'string' ? folder : '', size: typeof size === 'number' ? size : 0 },
  ];
}
