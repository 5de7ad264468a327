// Sends what the person, or a rule of theirs, has decided: one sealed stream, or one for each of several alternatives. An
// order is kept until it is carried out, so that it outlives the program; then it begins anew, since no key seals twice.
import { randomUUID } from 'node:crypto';
import { sealFileKey } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { type FrameHeader, MAX_BUNDLE_ENTRIES } from '#shared/crypto/stream/format.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { SEND_FAILURES, type SendFailure } from '#shared/teammate/records/asks.ts';
import { ANSWER_PLAIN_BYTES, padTo } from '#shared/teammate/sealed/padding.ts';
import type { AgentCore, FileHere, Part, SendOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';
import { ServiceRefusal } from '../service-line.ts';
import { type StreamEntry, sealedStream } from './sealed-parts.ts';
import { uploadParts } from './upload-parts.ts';

interface Parcel {
  header: FrameHeader;
  entries: StreamEntry[];
  files: FileHere[];
}

export async function makeSending(core: AgentCore): Promise<Part<'sending'>> {
  const { log, service, ended } = core;
  /** By the target. */
  const orders = await core.store<Record<string, SendOrder>>('orders', {});
  const under = new Map<string, Promise<void>>();

  function send(order: SendOrder): Promise<void> {
    const { id } = order.ask.target;
    let sending = under.get(id);
    if (!sending) {
      sending = carryOut(order).finally(() => under.delete(id));
      under.set(id, sending);
    }
    return sending;
  }

  async function carryOut(order: SendOrder): Promise<void> {
    const { id: targetId } = order.ask.target;
    orders.value = { ...orders.value, [targetId]: order };
    await orders.keep();
    try {
      await deliver(order);
    } catch (error) {
      // The next start goes on with it.
      if (ended.aborted) return;
      const reason = failureOf(error);
      log.warn('[teammate-send] not sent', { target: targetId.slice(0, 8), code: errCode(error) });
      await forget(targetId);
      if (reason) await tellFailure(targetId, reason);
      throw error;
    }
    await forget(targetId);
  }

  async function forget(targetId: string): Promise<void> {
    orders.value = Object.fromEntries(Object.entries(orders.value).filter(([id]) => id !== targetId));
    await orders.keep();
  }

  async function tellFailure(target: string, reason: SendFailure): Promise<void> {
    const body = { deviceId: core.device.id, reason };
    await service?.ask('POST /teammate/targets/:target/failed', { target }, { body }).catch((error) => {
      log.warn('[teammate-send] failure not told', { code: errCode(error) });
    });
  }

  async function deliver(order: SendOrder): Promise<void> {
    if (!service) throw new AgentError('unreachable', 503);
    const { ask, decidedBy } = order;
    const { userId, devices } = ask.requester;
    const pressed = decidedBy !== null;
    const to = await persistently(() => core.devices.sealTo(userId, devices, { pressed }), ended);
    if (!to.length) throw new AgentError('unreachable', 409);
    const parcels = await parcelsOf(order);
    const answerSet = parcels.length > 1 ? { batchId: randomUUID(), files: parcels.length } : undefined;
    for (const { header, entries, files } of parcels) {
      const key = newFileKey();
      const keys = sealFileKey(core.device.boxSecretKey, to, key);
      const stream = sealedStream(key, header, entries);
      const { sizeBytes, parts } = stream;
      // Chosen here, so that asking twice announces it once.
      const delivery = randomUUID();
      const body = {
        deviceId: core.device.id,
        deliveryId: delivery,
        sizeBytes,
        parts,
        keys,
        ...(answerSet && { answerSet }),
      };
      const announce = () =>
        service.ask('POST /teammate/targets/:target/deliveries', { target: ask.target.id }, { body });
      await persistently(announce, ended);
      const line = { service, device: core.device, ended };
      await uploadParts({ core: line, deliveryId: delivery, parts: stream.read() });
      key.fill(0);
      const own = { body: { deviceId: core.device.id } };
      await persistently(
        () => service.ask('POST /teammate/deliveries/:delivery/seal', { delivery }, own),
        ended,
      );
      for (const [index, { ref, path, name, sizeBytes }] of files.entries()) {
        await core.afterSend.run({
          ask,
          deliveryId: delivery,
          ref,
          path,
          name,
          sha256: stream.digests[index]!,
          sizeBytes,
        });
      }
    }
    log.info('[teammate-send] sent', { target: ask.target.id.slice(0, 8), files: order.files.length });
  }

  async function parcelsOf({ ask, files, mode, answer }: SendOrder): Promise<Parcel[]> {
    const binding = { askId: ask.id, targetId: ask.target.id };
    if (answer) {
      const bytes = padTo(answer, ANSWER_PLAIN_BYTES, 'teammate-answer');
      const header: FrameHeader = {
        f: 2,
        kind: 'answer',
        name: 'answer',
        type: 'application/json',
        ...binding,
      };
      return [{ header, entries: [{ from: bytes, sizeBytes: bytes.length, sha256: '' }], files: [] }];
    }
    const found = await Promise.all(files.map(({ ref }) => core.search.read(ref)));
    const here = found.map((file) => {
      if (!file) throw new AgentError('gone', 409);
      if (file.sizeBytes > TEAMMATE_LIMITS.maxStreamFileBytes) throw new AgentError('too-large', 409);
      return file;
    });
    const entries = here.map(({ path, sizeBytes }, index) => ({
      from: path,
      sizeBytes,
      sha256: files[index]!.sha256,
    }));
    if (here.length === 1 || mode === 'option') {
      return here.map((file, index) => ({
        header: {
          f: 2,
          kind: 'file',
          name: file.name,
          type: file.type,
          ...binding,
          ...(here.length > 1 && { of: here.length }),
        },
        entries: [entries[index]!],
        files: [file],
      }));
    }
    if (here.length > MAX_BUNDLE_ENTRIES) throw new AgentError('over-limit', 409);
    const manifest = { entries: here.map(({ name, type }) => ({ role: 'file', name, type })) };
    const header: FrameHeader = {
      f: 2,
      kind: 'bundle',
      name: here[0]!.name,
      type: 'application/octet-stream',
      ...binding,
      manifest,
    };
    return [{ header, entries, files: here }];
  }

  return {
    send,
    start() {
      for (const order of Object.values(orders.value)) void send(order).catch(() => {});
    },
    async end() {
      await Promise.allSettled(under.values());
    },
  };
}

/** Nothing is to be told of what somebody has stopped. */
function failureOf(error: unknown): SendFailure | null {
  const { code } = Object(error) as { code?: unknown };
  const isOver = error instanceof ServiceRefusal && error.status < 500 && error.status !== 429;
  if (code === 'STOPPED' || isOver) return null;
  return SEND_FAILURES.find((reason) => reason === code) ?? 'unreachable';
}
