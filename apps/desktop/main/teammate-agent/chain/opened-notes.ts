// Whatever one of the person's other devices gets from this computer is noted for all of them: who opens what stands where
// the person sees it.
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { leaveNote, type NotesOf } from '#shared/teammate/chain/activity-notes.ts';
import type { AgentCore } from '../agent-core.ts';
import type { ServiceLine } from '../service-line.ts';
import type { OwnChain } from './own-chain.ts';

export function notesOf({ device }: AgentCore, { ask }: ServiceLine, log: OwnChain): NotesOf {
  return { log, ask, deviceId: device.id, key: rawDeviceKey(device.boxSecretKey) };
}

export function noteOpened(core: AgentCore, service: ServiceLine, chain: OwnChain): void {
  core.afterSend.add(async ({ ask, name }) => {
    if (ask.requester.userId !== core.person.userId || !chain.isMember()) return;
    const { seen } = chain.record();
    const about = { by: ask.requesterDeviceId, from: core.device.id, name, at: new Date().toISOString() };
    try {
      const note = { v: 1, kind: 'opened', ...about, ...(seen && { head: seen }) } as const;
      await leaveNote(notesOf(core, service, chain), note);
    } catch (error) {
      core.log.warn('[my-devices] activity not written', { code: errCode(error) });
    }
  });
}
