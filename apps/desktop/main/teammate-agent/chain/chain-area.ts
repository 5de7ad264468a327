// What windows ask about the person's own devices: who they are, who is to be added and who is to go. The answers to a
// pairing are kept here until the person has said yes.
import { readNotes } from '#shared/teammate/chain/activity-notes.ts';
import type { ChainVerbs } from '#shared/teammate/chain/chain-verbs.ts';
import { isConfirmedKind } from '#shared/teammate/chain/entry.ts';
import { asChainDevice } from '#shared/teammate/chain/own-log.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import { issuedBy } from '#shared/teammate/chain/sign-entry.ts';
import { chainDeviceVouches, descendants } from '#shared/teammate/chain/verify-chain.ts';
import { encodeAddDeviceLink } from '#shared/teammate/pairing/add-device-link.ts';
import {
  type CodePairing,
  joinerCode,
  joinerCodeResult,
  joinerOpenCode,
} from '#shared/teammate/pairing/joiner.ts';
import { pairingRelay } from '#shared/teammate/pairing/relay.ts';
import {
  type FoundJoiner,
  type PickedJoiner,
  trusterAnswer,
  trusterCode,
  trusterPick,
  trusterRead,
  trusterScanned,
  trusterShowQr,
} from '#shared/teammate/pairing/truster.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { DeviceKeys } from '#shared/teammate/records/trust.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';
import { notesOf } from './opened-notes.ts';

export function chainVerbs(core: AgentCore): Verbs {
  const { service, person, devices, log } = core;
  const { chain } = devices;
  if (!service || !chain) return {};
  const relay = pairingRelay(service.ask);
  const shown = new Map<string, { pairingId: string; secret: string }>();
  const found = new Map<string, Pick<FoundJoiner, 'dev'> & { secret?: string }>();
  const picked = new Map<string, PickedJoiner>();
  const joins = new Map<string, CodePairing>();

  /** Whether this computer may add and remove others. */
  const vouches = () => {
    const here = chain.isMember() ? chain.view()?.devices.get(chain.keys.deviceId) : undefined;
    return here !== undefined && chainDeviceVouches(here);
  };
  function pin() {
    const { pin } = chain!.record();
    if (!pin || !vouches()) throw new AgentError('NOT_MEMBER', 403);
    return pin;
  }
  function joining(pairingId: string, joiner: Pick<FoundJoiner, 'dev'> & { secret?: string }) {
    found.set(pairingId, joiner);
    return { pairingId, kind: joiner.dev.kind, platform: joiner.dev.platform };
  }

  /** One that comes back has new keys: what the log holds of it goes first. A computer is never replaced so. */
  async function add(dev: DeviceKeys, confirmedAs: 'computer' | 'phone' | 'browser'): Promise<void> {
    await chain!.refresh();
    const member = chain!.view()?.devices.get(dev.deviceId);
    // Added before, and only the answer was lost.
    if (member?.signPk === dev.signPk && member.boxPk === dev.boxPk) return;
    if (member && (member.kind === 'agent' || dev.kind === 'agent'))
      throw new AgentError('ALREADY_MEMBER', 409);
    const { deviceId, kind, platform, signPk, boxPk, uvKey } = dev;
    const keys = { deviceId, kind, platform, signPk, boxPk, ...(uvKey && { uvKey }) };
    if (member) {
      await chain!.append((pin, here) => ({
        ...issuedBy(pin, here),
        type: 'revoke',
        deviceId,
        cascade: false,
        keep: [],
      }));
    }
    await chain!.append((pin, here) => ({ ...issuedBy(pin, here), ...keys, type: 'device', confirmedAs }));
  }

  const verbs: { [Verb in keyof ChainVerbs]: (argument: unknown) => Promise<ReturnType<ChainVerbs[Verb]>> } = {
    async view() {
      const shown = await chain.shown((device, here) => device.deviceId === here.deviceId || vouches());
      const deciding = new Set((await devices.offerTo().catch(() => [])).map(({ id }) => id));
      const withReach = shown.devices.map((device) =>
        device.platform === 'web' ? { ...device, reach: deciding.has(device.deviceId) } : device,
      );
      return { ...shown, devices: withReach };
    },
    activity: () => readNotes(notesOf(core, service, chain)),
    async addedBy(deviceId) {
      return chain.addedBy(idIn(deviceId)).map(asChainDevice);
    },
    async remove(given) {
      const { deviceId: id, keep } = Object(given);
      const deviceId = idIn(id);
      const kept: string[] = Array.isArray(keep) ? keep.filter(isId) : [];
      await chain.refresh();
      const members = chain.view()?.devices ?? new Map();
      await devices.takeOut([deviceId, ...descendants(members, deviceId, new Set(kept))], async () => {
        // Removed before, and only the answer was lost.
        if (chain.view()?.revoked.has(deviceId)) return;
        const removal = { type: 'revoke', deviceId, cascade: true, keep: kept } as const;
        await chain.append((pin, here) => ({ ...issuedBy(pin, here), ...removal }));
      });
      log.info('[my-devices] device removed', { device: deviceId.slice(0, 8), kept: kept.length });
    },
    startOver: () => chain.startOver(),
    async rejectReset() {
      await chain.refresh();
      const resetHash = chain.view()?.pendingReset?.hash;
      if (!resetHash) throw new AgentError('NO_RESET', 404);
      await chain.append((pin, here) => ({ ...issuedBy(pin, here), type: 'reset-rejected', resetHash }));
    },

    async joinByCode() {
      const pairing = await joinerOpenCode(relay, chain.keys);
      joins.set(pairing.pairingId, pairing);
      return pairing.pairingId;
    },
    async joinCode(pairingId) {
      return (await joinerCode(relay, kept(joins, pairingId), chain.keys))?.code ?? null;
    },
    async joinConfirm(pairingId) {
      const pairing = kept(joins, pairingId);
      const answer = await joinerCode(relay, pairing, chain.keys);
      if (!answer || !(await joinerCodeResult(relay, pairing))) return 'waiting';
      return chain.acceptPin(answer.pin, answer.trusted.signPk);
    },

    async showQr() {
      const made = await trusterShowQr(relay, pin(), chain.keys);
      shown.set(made.pairingId, made);
      const link = encodeAddDeviceLink(service.origin, { pair: made.qr });
      return { pairingId: made.pairingId, qr: made.qr, link };
    },
    async scannedBy(pairingId) {
      const scan = kept(shown, pairingId);
      const joiner = await trusterScanned(relay, scan);
      return joiner && joining(scan.pairingId, joiner);
    },
    async read(text) {
      const joiner = typeof text === 'string' ? trusterRead(text, person.userId) : null;
      return joiner && joining(joiner.pairingId, joiner);
    },
    async joining() {
      const [{ joining }, listed] = await Promise.all([
        service.ask('GET /teammate/pairings', {}),
        devices.mine(),
      ]);
      return joining
        .filter(({ deviceId }) => deviceId !== core.device.id)
        .map(({ pairingId, deviceId }) => ({
          pairingId,
          name: listed.find(({ id }) => id === deviceId)?.name ?? null,
        }));
    },
    async pick(pairingId) {
      const joiner = await trusterPick(relay, idIn(pairingId), pin(), chain.keys);
      if (joiner) picked.set(joiner.pairingId, joiner);
      return joiner !== null;
    },
    async codeOf(pairingId) {
      const joiner = kept(picked, pairingId);
      const answer = await trusterCode(relay, joiner, chain.keys);
      if (!answer || answer === 'bad') return answer;
      const { kind, platform } = joining(joiner.pairingId, { dev: answer.joiner });
      return { code: answer.code, kind, platform };
    },
    async add(given) {
      const { pairingId, answer } = Object(given);
      const { dev, secret } = kept(found, pairingId);
      if (!isConfirmedKind(answer)) throw new AgentError('BAD_KIND', 400);
      const mine = pin();
      await add(dev, answer);
      await devices.confirm(dev.deviceId, safetyCode(dev.boxPk));
      await trusterAnswer(relay, pairingId, mine, secret);
      found.delete(pairingId);
      log.info('[my-devices] device added', { device: dev.deviceId.slice(0, 8) });
    },
  };
  return verbs;
}

function idIn(value: unknown): string {
  if (!isId(value)) throw new AgentError('BAD_ID', 400);
  return value;
}

function kept<T>(map: ReadonlyMap<string, T>, id: unknown): T {
  const value = map.get(idIn(id));
  if (!value) throw new AgentError('PAIRING_ENDED', 404);
  return value;
}
