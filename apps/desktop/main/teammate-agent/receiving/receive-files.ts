// Takes in what others have sent. Its bytes lie in a folder of the agent's own until the whole stream is proven; only then
// the files get names in the person's downloads. Nothing of a stream that fails is kept.
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type DeviceSeals, open, sealedBy, sealFrom } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import { sanitizeFileName } from '#shared/crypto/stream/safe-file-name.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import { isAnswerOf, parseAnswer } from '#shared/teammate/sealed/answer.ts';
import { pickFeedbackPlaintext } from '#shared/teammate/sealed/pick-feedback.ts';
import type { AgentCore, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { carryFromService } from '../carrying/carry.ts';
import { meetConnected } from '../chain/connected-people.ts';
import { persistently } from '../persistently.ts';
import { smallPicture } from '../small-picture.ts';
import { askedHere } from './asked-here.ts';
import { cameBefore } from './came-before.ts';
import { intoDownloads, type KeptFile, removeUnchanged } from './into-downloads.ts';
import { isLeftAlone } from './what-runs.ts';

const MOST_KEPT = 1000;
const DISK_IS_FULL: ReadonlySet<string> = new Set(['ENOSPC', 'EDQUOT']);

export async function makeReceiving(core: AgentCore): Promise<Part<'receiving'>> {
  const { service, device, ended, log } = core;
  const received = await core.store<KeptFile[]>('received', []);
  const asks = await askedHere(core);
  const came = await cameBefore(core, received.value);
  const under = new Map<string, Promise<KeptFile>>();
  /** How much of a file has come is told again and again. While it comes, it is seen to once. */
  const begun = new Set<string>();
  const arriving = await core.folder('arriving');
  let cleared = Promise.resolve();

  const find = (deliveryId: string) => received.value.find((file) => file.deliveryId === deliveryId);
  const here = () => received.value.filter((file) => file.isHeld || !isLanding(file));

  function receive(deliveryId: string, state?: DeliveryState): Promise<KeptFile> {
    const known = () => here().find((file) => file.deliveryId === deliveryId);
    const file = known();
    if (file) return Promise.resolve(file);
    return once(deliveryId, async () => {
      // The last run may have had it already.
      await cleared;
      return known() ?? takeIn(deliveryId, state);
    });
  }

  function once(deliveryId: string, work: () => Promise<KeptFile>): Promise<KeptFile> {
    let running = under.get(deliveryId);
    if (!running) {
      running = work().finally(() => under.delete(deliveryId));
      under.set(deliveryId, running);
    }
    return running;
  }

  function stateOf(delivery: string): Promise<DeliveryState> {
    // It names a folder here, and comes from the service.
    if (!isId(delivery)) throw new AgentError('GONE', 404);
    if (!service) throw new AgentError('OFFLINE', 503);
    const query = { deviceId: device.id };
    const look = () => service.ask('GET /teammate/deliveries/:delivery/parts', { delivery }, { query });
    return persistently(look, ended);
  }

  async function takeIn(delivery: string, known?: DeliveryState): Promise<KeptFile> {
    const state = known ?? (await stateOf(delivery));
    if (!service) throw new AgentError('OFFLINE', 503);
    const key = await fileKeyOf(state);
    const place = join(arriving, delivery);
    await rm(place, { recursive: true, force: true });
    await mkdir(place, { recursive: true });
    try {
      const wanted = { deliveryId: delivery, deviceId: device.id, parts: state.parts };
      const { sizeBytes } = state;
      const result = await carryFromService({ key, place, wanted }, { service, sizeBytes, signal: ended });
      checkBinding(result, state);
      const file = await recordOf(delivery, state, result, place);
      if (isLanding(file) && !asks.has(state)) file.isHeld = true;
      await came.note(file);
      core.rules.others.again();
      received.value = [file, ...received.value].slice(0, MOST_KEPT);
      await (file.isHeld ? received.keep() : landed(file));
      void service
        .ask('POST /teammate/deliveries/:delivery/saved', { delivery }, { body: { deviceId: device.id } })
        .catch(() => {});
      log.info('[teammate-receive] received', { delivery: delivery.slice(0, 8), files: result.entries.length });
      if (asks.has(state)) void tellWhose(state);
      return file;
    } catch (error) {
      // What is proven goes on to the downloads with the next start.
      if (!find(delivery)) await rm(place, { recursive: true, force: true });
      throw error;
    } finally {
      key.fill(0);
    }
  }

  /** Also a person who is busy elsewhere wants to know that what they have asked for is here. */
  async function tellWhose({ askId, targetId }: DeliveryState): Promise<void> {
    const { targets = [] } = await sentAsk(askId);
    const who = targets.find(({ id }) => id === targetId)?.ownerName ?? null;
    if (!ended.aborted) core.tellHost({ type: 'received', file: { askId }, who });
  }

  /** It stays with the service until the person wants it. */
  async function tellOfGift(askId: string): Promise<void> {
    const { origin, from } = await sentAsk(askId);
    if (origin !== 'gift' || ended.aborted) return;
    core.tellHost({ type: 'received', file: { askId }, who: from?.displayName ?? null });
  }

  /** Nothing of one that can't be read now. */
  async function sentAsk(ask: string): Promise<Partial<TeammateAsk>> {
    const look = service!.ask('GET /teammate/asks/:ask', { ask }, { query: { box: 'sent' } });
    return Object((await look.catch(() => null))?.ask);
  }

  /** Ends what the last run has begun. What can't be ended now holds up nothing that is new. */
  async function clearUp(): Promise<void> {
    const later = (error: unknown) => log.warn('[teammate-receive] not cleared up', { code: errCode(error) });
    const unfinished = received.value.filter(isLanding);
    for (const name of await readdir(arriving).catch(() => [])) {
      if (!unfinished.some(({ deliveryId }) => deliveryId === name))
        await rm(join(arriving, name), { recursive: true, force: true }).catch(later);
    }
    for (const file of unfinished) if (!file.isHeld) await landed(file).catch(later);
  }

  async function landed(file: KeptFile): Promise<void> {
    const place = join(arriving, file.deliveryId);
    await intoDownloads(file, { place, downloads: core.desk.downloads, keep: () => received.keep() });
    await rm(place, { recursive: true, force: true });
  }

  /** The person wants it among the downloads. */
  async function keepHere(deliveryId: string): Promise<void> {
    await under.get(deliveryId);
    const file = find(deliveryId);
    if (file?.isHeld) await once(deliveryId, () => landed(file).then(() => file));
  }

  /** Where its bytes lie now; `index` is its place in a set. */
  function pathOf({ savedPath, isLanding, deliveryId }: KeptFile, index = 0): string | null {
    return isLanding ? join(arriving, deliveryId, String(index)) : savedPath;
  }

  /** Only a key that the asked person's own device has sealed. */
  async function fileKeyOf({ keys, ownerId, fromDeviceId, askId }: DeliveryState): Promise<Uint8Array> {
    const envelope = Object.hasOwn(keys, device.id) ? keys[device.id] : undefined;
    if (!envelope) throw new AgentError('OTHER_DEVICE', 403);
    const isMine = ownerId === core.person.userId;
    const known = () =>
      isMine ? core.devices.mayDecide(fromDeviceId) : core.devices.keyOf(ownerId, fromDeviceId);
    let sealer = await known();
    if (!sealer) {
      await persistently(() => meetPeople(askId), ended);
      sealer = await known();
    }
    if (!sealer || !sealedBy(envelope, sealer)) throw new AgentError('KEY_CHANGED', 409);
    const key = open(envelope, device.boxSecretKey);
    if (key?.length !== 32) throw new AgentError('CORRUPT', 422);
    return key;
  }

  /** The asked person's devices may never have been seen here. */
  async function meetPeople(ask: string): Promise<void> {
    if (!service) return;
    const { ask: sent } = await service.ask('GET /teammate/asks/:ask', { ask }, { query: { box: 'sent' } });
    if (sent.connection) {
      // A client belongs to no team.
      return meetConnected(core);
    }
    const workspace = sent.workspaceId;
    const { people } = await service.ask(
      'GET /teammate/workspaces/:workspace/people',
      { workspace },
      { query: {} },
    );
    for (const { userId, devices } of people) await core.devices.seen(userId, devices);
  }

  async function recordOf(
    deliveryId: string,
    state: DeliveryState,
    { manifest, header }: FrameReadResult,
    place: string,
  ): Promise<KeptFile> {
    const { askId, targetId, ownerId } = state;
    const facts = {
      deliveryId,
      askId,
      from: ownerId,
      receivedAt: new Date().toISOString(),
      savedPath: null,
      canOpen: false,
    };
    const isOption = 'of' in header && Number(header.of) > 1;
    const about = isOption ? { ...facts, optionFor: targetId } : facts;
    if (manifest.kind === 'answer') {
      const answer = parseAnswer(await readFile(join(place, '0')));
      if (!answer || !isAnswerOf(answer, state)) throw new AgentError('CORRUPT', 422);
      return { ...about, name: '', type: 'application/json', sizeBytes: 0, answer };
    }
    const entries = manifest.entries.map(({ name, type, size, role, sha256 }): KeptFile => {
      return { ...about, name: sanitizeFileName(name), type, sizeBytes: size, role, sha256, isLanding: true };
    });
    const [first] = entries;
    return entries.length === 1 ? first! : { ...first!, sizeBytes: sum(entries), entries };
  }

  async function forWindow(kept: KeptFile, index = 0): Promise<ReceivedFile> {
    const { entries, isLanding, sha256, optionFor, ...file } = kept;
    const path = () => pathOf(kept, index) ?? '';
    const address = path()
      ? await core.addressOf({ path, name: file.name, type: file.type }).catch(() => null)
      : null;
    return {
      ...file,
      url: address?.url ?? null,
      ...(optionFor && { isOption: true }),
      ...(entries && { entries: await Promise.all(entries.map(forEntry)) }),
    };
  }

  const forEntry = async (file: KeptFile, index: number) => ({ ...(await forWindow(file, index)), index });

  return {
    hasCome: came.has,
    came,
    async receive(deliveryId) {
      const { savedPath, name } = await receive(deliveryId);
      return { savedPath: savedPath ?? '', name };
    },
    start() {
      cleared = clearUp();
      // What was asked for at this computer comes here by itself.
      service?.on((event) => {
        if (event.type === 'resync') void missed().catch(() => {});
        if (event.type !== 'update') return;
        const { askId, status, deliveryId } = event.data;
        if (status === 'sent' && isId(askId)) void tellOfGift(askId);
        if (typeof deliveryId !== 'string') return;
        const isNew = status === 'arriving' && !begun.has(deliveryId);
        if (isNew) begun.add(deliveryId);
        if (isNew || status === 'sent') void receiveIfAskedHere(deliveryId);
      });
    },
    async end() {
      await Promise.allSettled(under.values());
    },

    calls: {
      async noteAsk(askId, ownerIds) {
        await asks.note(askId, ownerIds);
        // Somebody's rule may have been faster.
        void cameFor(askId).catch(() => {});
      },
      receive: async (deliveryId) => forWindow(await receive(deliveryId)),
      keepReceived: keepHere,
      received: () => Promise.all(here().map((file) => forWindow(file))),
      async receivedFind(deliveryId) {
        const file = here().find((one) => one.deliveryId === deliveryId);
        return file ? forWindow(file) : null;
      },
      async receivedThumbnail(deliveryId, index) {
        const file = fileIn(deliveryId, index);
        const path = file && pathOf(file, index ?? 0);
        return path ? smallPicture({ ...file, path }).catch(() => null) : null;
      },
      async viewReceived(deliveryId, index) {
        await keepHere(deliveryId);
        const { savedPath, name } = fileIn(deliveryId, index) ?? {};
        if (!savedPath || !name) throw new AgentError('GONE', 404);
        await (isLeftAlone(name) ? core.desk.showInFolder(savedPath) : core.desk.open(savedPath));
      },
      async pickOption(_, deliveryId, index) {
        if (!service) throw new AgentError('OFFLINE', 503);
        const delivery = deliveryId;
        const feedback = await feedbackFor(delivery, index);
        const body = { deviceId: device.id, index, ...(feedback && { feedback }) };
        const { removed } = await service.ask(
          'POST /teammate/deliveries/:delivery/pick',
          { delivery },
          { body },
        );
        await leaveOthers(delivery);
        return { removed, feedback: feedback ? 'sent' : 'none' };
      },
    },
  };

  function fileIn(deliveryId: string, index: number | null | undefined): KeptFile | undefined {
    const file = find(deliveryId);
    return file?.entries?.[index ?? 0] ?? file;
  }

  /** For the computer that has sent it, unless its key isn't known. */
  async function feedbackFor(delivery: string, chosenIdx: number): Promise<DeviceSeals | null> {
    const query = { deviceId: device.id };
    const state = await service!.ask('GET /teammate/deliveries/:delivery/parts', { delivery }, { query });
    const { askId, targetId, ownerId, fromDeviceId } = state;
    const key = core.devices.keyOf(ownerId, fromDeviceId);
    if (!key) return null;
    const plain = pickFeedbackPlaintext({ askId, chosenIdx, targetId, from: device.id });
    return { [fromDeviceId]: sealFrom(device.boxSecretKey, key, plain) };
  }

  /** The alternatives to the one that was kept leave the downloads, unless the person has worked on them. */
  async function leaveOthers(deliveryId: string): Promise<void> {
    const kept = find(deliveryId);
    if (!kept?.optionFor) return;
    const others = received.value.filter((file) => file !== kept && file.optionFor === kept.optionFor);
    for (const { savedPath, sha256, isHeld, deliveryId } of others) {
      if (isHeld) await rm(join(arriving, deliveryId), { recursive: true, force: true });
      else if (savedPath && sha256) await removeUnchanged(savedPath, sha256);
    }
    received.value = received.value.filter((file) => !others.includes(file));
    await received.keep();
  }

  async function receiveIfAskedHere(delivery: string): Promise<void> {
    let needBytes = find(delivery)?.sizeBytes;
    try {
      const known = find(delivery);
      if (!known) {
        const state = await stateOf(delivery);
        needBytes = state.sizeBytes;
        if (asks.has(state)) await receive(delivery, state);
      } else if (known.isHeld && asks.has({ askId: known.askId, ownerId: known.from }))
        await keepHere(delivery);
    } catch (error) {
      if (ended.aborted) return;
      const code = errCode(error);
      log.warn('[teammate-receive] not received', { delivery: delivery.slice(0, 8), code });
      if (DISK_IS_FULL.has(code))
        core.tellHost({ type: 'receive-problem', reason: 'no-room', needBytes, deliveryId: delivery });
    }
  }

  /** What came, or began to come, while this computer was off. */
  async function missed(): Promise<void> {
    const { asks } = await persistently(
      () => service!.ask('GET /teammate/asks', {}, { query: { box: 'sent' } }),
      ended,
    );
    for (const ask of asks) receiveFor(ask);
  }

  async function cameFor(askId: string): Promise<void> {
    const look = () => service!.ask('GET /teammate/asks/:ask', { ask: askId }, { query: { box: 'sent' } });
    receiveFor((await persistently(look, ended)).ask);
  }

  function receiveFor(ask: TeammateAsk | ReceivedAsk): void {
    if (!('targets' in ask)) return;
    for (const { delivery, transfer, deliveryIds } of ask.targets) {
      for (const id of deliveryIds ?? [delivery?.id ?? transfer?.deliveryId]) {
        if (id) void receiveIfAskedHere(id);
      }
    }
  }
}

const isLanding = (file: KeptFile) => (file.entries ?? [file]).some((one) => one.isLanding);

/** The service could have put another delivery in its place. */
function checkBinding({ header }: FrameReadResult, { askId, targetId }: DeliveryState): void {
  const said = 'file' in header ? header.file : header;
  if (said.askId !== askId || said.targetId !== targetId) throw new AgentError('WRONG_ASK', 409);
}

const sum = (files: readonly { sizeBytes: number }[]) =>
  files.reduce((all, { sizeBytes }) => all + sizeBytes, 0);
