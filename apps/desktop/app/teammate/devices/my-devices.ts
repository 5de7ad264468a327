// A browser's place among its person's devices: it joins them by pairing with a computer, leaves them, and shows who they
// are. It never speaks for another device.
import { bytesToB64 } from '#shared/crypto/base64.ts';
import type { DeviceKey } from '#shared/crypto/device-key.ts';
import { sha256Bytes } from '#shared/crypto/digests.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import { leaveNote, type NotesOf, readNotes } from '#shared/teammate/chain/activity-notes.ts';
import type { ChainUi, CodeJoin, JoinState } from '#shared/teammate/chain/chain-ui.ts';
import { asChainDevice, type ChainRecord, failure, openOwnLog } from '#shared/teammate/chain/own-log.ts';
import { issuedBy } from '#shared/teammate/chain/sign-entry.ts';
import { uvMessage, uvRef, uvUserHandle } from '#shared/teammate/chain/unlock.ts';
import {
  joinerCode,
  joinerCodeResult,
  joinerOpenCode,
  joinerQrResult,
  joinerScanQr,
  joinerShowQr,
} from '#shared/teammate/pairing/joiner.ts';
import { pairingRelay } from '#shared/teammate/pairing/relay.ts';
import type { UvProof } from '#shared/teammate/records/offers.ts';
import type { DeviceKeys, TrustHead } from '#shared/teammate/records/trust.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { UnlockKeys } from './passkeys/unlock-key.ts';
import { type HostStore, signingKeyStore } from './signing-key.ts';

export interface MyDevicesOptions {
  userId: string;
  store: HostStore;
  device(): Promise<{ deviceId: string; platform: string; publicKey: string; key: DeviceKey }>;
  /** Puts a question below "/api/v1". */
  api(method: string, path: string, body?: unknown): Promise<unknown>;
  /**
   * Left out or null, no unlock key is made on joining and `unlockFor` gives null.
   */
  webauthn?: UnlockKeys | null;
  /** After each change of the status, and each read that failed. */
  onChange?(): void;
}

/**
 * A joining under way. The caller asks again as long as the answer is "waiting".
 */
export interface Joining {
  poll(): Promise<JoinState>;
}

export interface MyDevices extends ChainUi {
  refresh: ReturnType<typeof openOwnLog>['refresh'];
  /** The last read of the log has failed. */
  readFailed(): boolean;
  /** The text to show as a QR code for one of the person's computers. */
  joinShowQr(): Promise<Joining & { qr: string }>;
  /** Of what was scanned, or of an opened link. Null when no computer of this person shows it. */
  joinScanQr(text: string): Promise<Joining | null>;
  joinByCode(): Promise<CodeJoin>;
  noteSearched(answered: number): Promise<void>;
  /** The system's unlock, for exactly this choice; null where this device has none. */
  unlockFor(pick: { askId: string; targetId: string; refs: readonly string[] }): Promise<UvProof | null>;
  /** The key by which another own device is known; null for one that was removed, undefined for one that never was there. */
  boxKeyOf(deviceId: string): string | null | undefined;
  /** The newest entry that this browser has verified; null unless it is a member. */
  head(): TrustHead | null;
  /**
   * Takes a head that another device has reported. One ahead of this browser's makes it read the
   * log; one that contradicts the log makes the status "broken".
   */
  notePeerHead(head: TrustHead, deviceId: string): Promise<void>;
}

const POLL_MS = 1500;
const log = createLogger('teammate');

/**
 * Ties three parts together: the log, which reads, checks and appends entries; the signing store,
 * which holds this browser's secret key and its unlock; and the pairing relay, over which a
 * computer answers. Each way of joining ends in `chain.acceptPin`, so an answer over the relay
 * alone makes nobody a member.
 */
export function createMyDevices(options: MyDevicesOptions): MyDevices {
  const { userId, store, device, webauthn } = options;
  const ask = teammateAsker(options.api);
  const relay = pairingRelay(ask);
  const signing = signingKeyStore(store, userId, () => log.info('[my-devices] signing key made'));
  const recordName = `chain:${userId}`;

  const chain = openOwnLog({
    userId,
    ask,
    // Put together anew with each call, so a renewed signing key or an added unlock is seen the
    // next time.
    self: async () => ({ ...(await myKeys()), signSecretKey: (await signing.load()).secretKey }),
    record: {
      get: async () => (await store.get(recordName)) as ChainRecord | null,
      set: (record) => store.set(recordName, record),
    },
    log,
    onChange: () => options.onChange?.(),
  });

  async function myKeys(): Promise<DeviceKeys> {
    const [{ deviceId, platform, publicKey: boxPk }, { publicKey: signPk, uv }] = await Promise.all([
      device(),
      signing.load(),
    ]);
    // Without an unlock the field is left out altogether, not set to null.
    const uvKey = uv && ({ alg: 'webauthn', pk: uv.pk, credId: uv.credId, rpId: uv.rpId } as const);
    return { deviceId, kind: 'client', platform, signPk, boxPk, ...(uvKey && { uvKey }) };
  }

  /** The log takes no key twice: one that was removed, or whose joining never ended, is replaced. */
  async function keysToJoin(): Promise<DeviceKeys> {
    // The log is read first, since the check below is only as good as the entries at hand.
    await chain.refresh();
    const { signPk } = await myKeys();
    const isUsed = chain.entries().some(({ body }) => 'signPk' in body && body.signPk === signPk);
    // A member's key stands in the log too and must stay, or the browser could no longer sign as
    // the device that was added. Only a used key without membership is replaced.
    if (isUsed && !chain.isMember()) await signing.renew();
    return myKeys();
  }

  /** Asks for the person's touch, so it comes right after their press. */
  async function ensureUv(): Promise<void> {
    // Throws nothing: where the person declines or the browser fails, the joining goes on without
    // an unlock. One that is already stored is not made again.
    try {
      if ((await signing.load()).uv || !webauthn || !(await webauthn.available())) return;
      const rpId = webauthn.rpId();
      const challenge = crypto.getRandomValues(new Uint8Array(32));
      const made = await webauthn.create(uvUserHandle(userId), challenge, rpId);
      if (!made) return;
      await signing.addUnlock({ credId: made.credId, pk: bytesToB64(made.spki), rpId });
      log.info('[my-devices] unlock key made');
    } catch (error) {
      log.warn('[my-devices] no unlock key on this browser', { reason: (error as Error)?.name ?? 'error' });
    }
  }

  async function notes(): Promise<NotesOf> {
    const { deviceId, key } = await device();
    return { log: chain, ask, deviceId, key };
  }

  return {
    pollMs: POLL_MS,
    self: 'browser',
    refresh: chain.refresh,
    readFailed: chain.readFailed,
    view: () => chain.shown((member, here) => member.deviceId === here.deviceId),
    activity: async () => readNotes(await notes()),
    addedBy: (deviceId) => chain.addedBy(deviceId).map(asChainDevice),
    boxKeyOf(deviceId) {
      const view = chain.isMember() ? chain.view() : null;
      // While this browser is no member there is no view, so the answer is undefined for every
      // device, removed ones included.
      return view?.devices.get(deviceId)?.boxPk ?? (view?.revoked.has(deviceId) ? null : undefined);
    },
    head: () => (chain.isMember() ? (chain.view()?.head ?? null) : null),
    notePeerHead: chain.notePeerHead,

    async remove(deviceId, keep = []) {
      // Checked before the log is touched. A browser's entry may only take out the browser itself;
      // another device is removed at a computer.
      if (deviceId !== (await device()).deviceId) {
        const about = { device: deviceId.slice(0, 8) };
        log.warn('[my-devices] remove refused: a tab removes only itself', about);
        throw failure('TabCannotVouch');
      }
      // The entry is built from the pin and the keys that the log hands in, so it names the issuer
      // as the log knows it.
      await chain.append((pin, here) => ({
        ...issuedBy(pin, here),
        type: 'revoke',
        deviceId,
        cascade: true,
        keep: [...keep],
      }));
      log.info('[my-devices] device removed', { device: deviceId.slice(0, 8), kept: keep.length });
    },

    async joinShowQr() {
      // Comes before `keysToJoin`, which reads the stored unlock: made later, it would be missing
      // from the keys that the computer adds.
      await ensureUv();
      const shown = await joinerShowQr(relay, userId, await keysToJoin());
      log.info('[my-devices] pairing code shown', { pid: shown.pairingId.slice(0, 8) });
      return {
        qr: shown.qr,
        async poll() {
          const pin = await joinerQrResult(relay, shown);
          if (!pin) return 'waiting';
          // No signing key of the computer is passed on here, as none came with the answer. The
          // other two ways hand over the one they got with the scan or the code.
          return pin === 'bad' ? 'refused' : chain.acceptPin(pin, null);
        },
      };
    },

    async joinScanQr(text) {
      // Makes no unlock key, unlike the other two ways; one that is already stored goes along.
      const scanned = await joinerScanQr(relay, userId, await keysToJoin(), text);
      if (!scanned) {
        log.warn('[my-devices] scanned code refused', { reason: 'not-this-account' });
        return null;
      }
      const { pairingId, pin, trusted } = scanned;
      log.info("[my-devices] scanned a computer's code", { pid: pairingId.slice(0, 8) });
      return {
        async poll() {
          // The result only tells that the computer has answered. The pin is the one from the
          // scan, and the log decides whether this browser was added.
          const { result } = await relay.get(pairingId);
          return result ? chain.acceptPin(pin, trusted.signPk) : 'waiting';
        },
      };
    },

    async joinByCode() {
      await ensureUv();
      // Held for the whole pairing, because `code` and `confirm` must work with the same keys that
      // it was opened with.
      const keys = await keysToJoin();
      const pairing = await joinerOpenCode(relay, keys);
      return {
        code: async () => (await joinerCode(relay, pairing, keys))?.code ?? null,
        async confirm() {
          const answer = await joinerCode(relay, pairing, keys);
          // Both must be there: the computer's part of the code and its final answer. The pin is
          // taken from the first, and if the log has no entry for this browser, the outcome is
          // "refused".
          if (!answer || !(await joinerCodeResult(relay, pairing))) return 'waiting';
          return chain.acceptPin(answer.pin, answer.trusted.signPk);
        },
      };
    },

    async noteSearched(answered) {
      if (chain.status() !== 'member') return;
      try {
        const about = await notes();
        // The head seen last goes along, so that other devices can compare it with the log they
        // were shown. It is left out when no record is stored.
        const head = ((await store.get(recordName)) as ChainRecord | null)?.seen;
        const at = new Date().toISOString();
        const said = { by: about.deviceId, from: null, answered, at, ...(head && { head }) };
        await leaveNote(about, { v: 1, kind: 'searched', ...said });
      } catch (error) {
        // `Object` lets this read a status from whatever was thrown, even undefined; without one
        // it logs 0. The search itself doesn't fail when its note can't be written.
        const { status = 0 } = Object(error) as { status?: number };
        log.warn('[my-devices] activity not written', { status, code: errCode(error) });
      }
    },

    async unlockFor({ askId, targetId, refs }) {
      const { uv } = await signing.load();
      if (!uv || !webauthn) return null;
      // Makes each claim different, even for the same files asked for twice.
      const nonce = bytesToB64(crypto.getRandomValues(new Uint8Array(16)));
      const claim = { askId, targetId, ref: uvRef(refs), nonce, at: new Date().toISOString() };
      // The challenge is the hash of the claim, so the signature covers the ask, the target and
      // the chosen refs. With any of them changed the hash differs and the proof no longer fits.
      const proof = await webauthn.get(uv.credId, Uint8Array.from(sha256Bytes(uvMessage(claim))), uv.rpId);
      if (!proof) return null;
      // The claim goes back with the signature, since its nonce and time are needed to compute the
      // same hash again.
      return {
        claim,
        sig: bytesToB64(proof.signature),
        authenticatorData: bytesToB64(proof.authenticatorData),
        clientDataJSON: bytesToB64(proof.clientDataJSON),
      };
    },
  };
}
