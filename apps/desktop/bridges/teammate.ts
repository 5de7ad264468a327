// The bridge script of the computer's own teammate program, in both of the program's windows.

import {
  AGENT_AREA,
  AGENT_PARTS,
  type AgentFile,
  type TeammateAgentBridge,
  type TeammateW3,
} from '#shared/shell/teammate-agent.ts';
import './shell-claim.ts';

declare global {
  interface Window {
    teammateW3?: TeammateW3;
    lxTeammateAgent?: TeammateAgentBridge;
  }
}

const hear = (area: string, listener: (event: never) => void) =>
  lxLine.on('teammate:event', (told, event) => {
    if (told === area) listener(event as never);
  });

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
  async candidateFile(ref) {
    const found = (await calls.candidateFile(ref)) as unknown as AgentFile | null;
    const answer = found && (await fetch(found.url));
    if (!answer?.ok) return null;
    const { name, type, size } = found!;
    return { file: new Blob([await answer.blob()], { type }), name, type, size };
  },
  onEvent: (listener) => hear(AGENT_AREA, listener),
};
