// Takes in what others have sent. Its bytes lie in a folder of the agent's own until the whole stream is proven; only then
// the files get names in the person's downloads. Nothing of a stream that fails is kept.
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type DeviceSeals, sealFrom } from '#shared/crypto/envelope.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import { pickFeedbackPlaintext } from '#shared/teammate/sealed/pick-feedback.ts';
import type { AgentCore, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { carryFromService } from '../carrying/carry.ts';
import { persistently } from '../persistently.ts';
import { smallPicture } from '../small-picture.ts';
import { askedHere } from './asked-here.ts';
import { cameBefore } from './came-before.ts';
import { comesByItself } from './comes-by-itself.ts';
import { fileKeyOf } from './file-key.ts';
import type { KeptFile } from './into-downloads.ts';
import { isLanding, receivedFiles } from './received-files.ts';
import { checkBinding, recordOf } from './record-of.ts';
import { isLeftAlone } from './what-runs.ts';

export async function makeReceiving(core: AgentCore): Promise<Part<'receiving'>> {
  const { service, device, ended, log } = core;
  const files = await receivedFiles(core);
  const asks = await askedHere(core);
  const came = await cameBefore(core, files.all());
  const under = new Map<string, Promise<KeptFile>>();
  let cleared = Promise.resolve();
  const byItself = comesByItself(core, { files, asks, stateOf, receive, keepHere });

  function receive(deliveryId: string, state?: DeliveryState): Promise<KeptFile> {
    const known = () => files.here().find((file) => file.deliveryId === deliveryId);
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
    const key = await fileKeyOf(core, state);
    const place = join(files.arriving, delivery);
    await rm(place, { recursive: true, force: true });
    await mkdir(place, { recursive: true });
    try {
      const wanted = { deliveryId: delivery, deviceId: device.id, parts: state.parts };
      const { sizeBytes } = state;
      const result = await carryFromService({ key, place, wanted }, { service, sizeBytes, signal: ended });
      checkBinding(result, state);
      const file = await recordOf(delivery, state, result, place);
      if (isLanding(file) && !asks.has(state)) file.isHeld = true;
      // What this computer has sent to another one of the person's was theirs before.
      if (state.fromDeviceId !== device.id) await came.note(file);
      core.rules.others.again();
      await files.add(file);
      void service
        .ask('POST /teammate/deliveries/:delivery/saved', { delivery }, { body: { deviceId: device.id } })
        .catch(() => {});
      log.info('[teammate-receive] received', { delivery: delivery.slice(0, 8), files: result.entries.length });
      if (asks.has(state)) void byItself.tellWhose(state);
      return file;
    } catch (error) {
      // What is proven goes on to the downloads with the next start.
      if (!files.find(delivery)) await rm(place, { recursive: true, force: true });
      throw error;
    } finally {
      key.fill(0);
    }
  }

  /** The person wants it among the downloads. */
  async function keepHere(deliveryId: string): Promise<void> {
    await under.get(deliveryId);
    const file = files.find(deliveryId);
    if (file?.isHeld) await once(deliveryId, () => files.land(file).then(() => file));
  }

  return {
    hasCome: came.has,
    came,
    async receive(deliveryId) {
      const { savedPath, name } = await receive(deliveryId);
      return { savedPath: savedPath ?? '', name };
    },
    start() {
      cleared = files.clearUp();
      byItself.start();
    },
    async end() {
      await Promise.allSettled(under.values());
    },

    calls: {
      async noteAsk(askId, ownerIds) {
        await asks.note(askId, ownerIds);
        void byItself.cameFor(askId).catch(() => {});
      },
      receive: async (deliveryId) => files.forWindow(await receive(deliveryId)),
      keepReceived: keepHere,
      received: () => Promise.all(files.here().map((file) => files.forWindow(file))),
      async receivedFind(deliveryId) {
        const file = files.here().find((one) => one.deliveryId === deliveryId);
        return file ? files.forWindow(file) : null;
      },
      async receivedThumbnail(deliveryId, index) {
        const file = files.fileIn(deliveryId, index);
        const path = file && files.pathOf(file, index ?? 0);
        return path ? smallPicture({ ...file, path }).catch(() => null) : null;
      },
      async viewReceived(deliveryId, index) {
        await keepHere(deliveryId);
        const { savedPath, name } = files.fileIn(deliveryId, index) ?? {};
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
        await files.leaveOthers(delivery);
        return { removed, feedback: feedback ? 'sent' : 'none' };
      },
    },
  };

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
}
