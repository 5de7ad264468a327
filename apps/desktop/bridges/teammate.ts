// The bridge script of the computer's own teammate program, in both of the program's windows.

import type { HandOffAnswer, ShareRoad, SummonBridge } from '#shared/shell/summon-bridge.ts';
import {
  AGENT_AREA,
  AGENT_PARTS,
  type AgentFile,
  type TeammateAgentBridge,
  type TeammateW3,
} from '#shared/shell/teammate-agent.ts';
import { dragOut } from './drag-out.ts';
import './shell-claim.ts';

declare global {
  interface Window {
    teammateW3?: TeammateW3;
    lxTeammateAgent?: TeammateAgentBridge;
    lxTeammateSummon?: SummonBridge;
  }
}

/**
 * All areas share one channel, so each subscription is told of every event and drops those whose
 * area isn't its own. What `lxLine.on` returns goes back to the caller.
 */
const hear = (area: string, listener: (event: never) => void) =>
  lxLine.on('teammate:event', (told, event) => {
    if (told === area) listener(event as never);
  });

/**
 * One function for each name in the parts. Its arguments travel as a single array: `f(1, 2)` sends
 * `[1, 2]` on `agent:f`.
 */
const members = Object.values(AGENT_PARTS)
  .flat()
  .map(
    (name) => [name, (...args: unknown[]) => lxLine.invoke('teammate:call', `agent:${name}`, args)] as const,
  );
const calls = Object.fromEntries(members) as unknown as TeammateAgentBridge;

window.teammateW3 = {
  invoke: (channel, argument) => lxLine.invoke('teammate:call', channel, argument),
  on: hear,
};
window.lxTeammateAgent = {
  ...calls,
  // It has to stand after the spread, which would otherwise put the plain call back. That plain
  // call is still used inside, through `calls`.
  async candidateFile(ref) {
    const found = (await calls.candidateFile(ref)) as unknown as AgentFile | null;
    const answer = found && (await fetch(found.url));
    if (!answer?.ok) return null;
    // Without a candidate `answer` is null and the line above has returned, so `found` is set
    // here.
    const { name, type, size } = found!;
    return { file: new Blob([await answer.blob()], { type }), name, type, size };
  },
  onEvent: (listener) => hear(AGENT_AREA, listener),
};

const call = <Answer>(channel: string, argument?: unknown) =>
  lxLine.invoke('teammate:call', channel, argument) as Promise<Answer>;

window.lxTeammateSummon = {
  // The reference is wrapped in an array by hand, because `call` passes its argument on as it is.
  dragOut: (ref) => dragOut(call('w3:mine:candidateFile', [ref])),
  share: {
    services: () => call<ShareRoad[]>('w3:share:services'),
    handOff: (what) => call<HandOffAnswer>('w3:share:hand-off', what),
    // Elsewhere, no tool puts a file there.
    ...(/Linux/.test(navigator.userAgent) && { copy: (refs) => call<boolean>('w3:share:copy', refs) }),
    // The system's address book isn't read.
    contacts: { status: async () => 'unavailable', find: async () => [], decline: async () => {} },
    memory: async () => ({}),
    remember: async () => {},
  },
};
