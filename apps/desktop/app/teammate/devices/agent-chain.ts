// The person's own devices, as the computer's own program knows them.
import type { TeammateAgentBridge, TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { CHAIN_AREA, type ChainVerbs } from '#shared/teammate/chain/chain-verbs.ts';

const POLL_MS = 1000;

/**
 * Turns each call of the page into one message to the computer's program, named by the area and
 * the verb. A message carries at most one argument, so a verb that needs several values gets them
 * in one object.
 */
export function agentChain(w3: TeammateW3, { tabReach }: Pick<TeammateAgentBridge, 'tabReach'>): ChainUi {
  const ask = <Verb extends keyof ChainVerbs>(verb: Verb, ...[argument]: Parameters<ChainVerbs[Verb]>) =>
    w3.invoke(`w3:${CHAIN_AREA}:${verb}`, argument) as Promise<ReturnType<ChainVerbs[Verb]>>;
  return {
    pollMs: POLL_MS,
    self: 'computer',
    view: () => ask('view'),
    activity: () => ask('activity'),
    remove: (deviceId, keep = []) => ask('remove', { deviceId, keep }),
    addedBy: (deviceId) => ask('addedBy', deviceId),
    setTabReach: tabReach,
    startOver: () => ask('startOver'),
    rejectReset: () => ask('rejectReset'),
    async joinByCode() {
      // The pairing is opened once, and its id is held for both calls below, so the code shown and
      // the confirmation belong to the same pairing.
      const pairingId = await ask('joinByCode');
      return { code: () => ask('joinCode', pairingId), confirm: () => ask('joinConfirm', pairingId) };
    },
    vouch: {
      showQr: () => ask('showQr'),
      scannedBy: (pairingId) => ask('scannedBy', pairingId),
      read: (text) => ask('read', text),
      joining: () => ask('joining'),
      pick: (pairingId) => ask('pick', pairingId),
      codeOf: (pairingId) => ask('codeOf', pairingId),
      // The reason stops here: `add` gets the pairing and the answer, just as from `confirm`.
      addCode: (pairingId, _reason, answer) => ask('add', { pairingId, answer }),
      confirm: (pairingId, _reason, answer) => ask('add', { pairingId, answer }),
    },
  };
}
