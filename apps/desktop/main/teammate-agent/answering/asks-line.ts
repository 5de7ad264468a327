// What this computer asks the service about the asks for its files, and what it tells of them. Lost networks only delay it, but for
// a decision: that fails at once, and is made anew.
import { errCode } from '#shared/crypto/err-code.ts';
import type { ReceivedAsk, SendFailure } from '#shared/teammate/records/asks.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';

export interface AsksLine {
  /** Fails with "NoComputers" where there is no service. */
  line(): NonNullable<AgentCore['service']>;
  readAsk(askId: string): Promise<ReceivedAsk>;
  readAll(): Promise<ReceivedAsk[]>;
  /** Something of this computer goes. Answers the ask as it is from then on. */
  decideAs(ask: ReceivedAsk, more?: { auto?: boolean }): Promise<ReceivedAsk>;
  /** What was chosen doesn't go. Never fails. */
  tellFailure(ask: ReceivedAsk, error: unknown): Promise<void>;
}

const KNOWN = ['gone', 'changed', 'blocked', 'uv-required'] as const;

export function asksLine({ service, device, log, ended }: AgentCore): AsksLine {
  const query = { box: 'received', deviceId: device.id } as const;
  function line(): NonNullable<typeof service> {
    if (!service) throw new AgentError('NoComputers', 409);
    return service;
  }

  return {
    line,
    async readAsk(ask) {
      const answer = await persistently(() => line().ask('GET /teammate/asks/:ask', { ask }, { query }), ended);
      return answer.ask as ReceivedAsk;
    },
    async readAll() {
      const { asks } = await persistently(() => line().ask('GET /teammate/asks', {}, { query }), ended);
      return asks as ReceivedAsk[];
    },
    async decideAs(ask, more = {}) {
      const { target } = ask;
      const body = { deviceId: device.id, decision: 'send', agentDeviceId: device.id, ...more } as const;
      await line().ask('POST /teammate/targets/:target/decide', { target: target.id }, { body });
      return { ...ask, target: { ...target, status: 'APPROVED', chosenAgentDeviceId: device.id } };
    },
    async tellFailure({ target }, error) {
      const { code } = Object(error) as { code?: unknown };
      const reason: SendFailure = KNOWN.find((known) => known === code) ?? 'unreachable';
      log.warn('[teammate-choose] not sent', { target: target.id.slice(0, 8), code: errCode(error), reason });
      const body = { deviceId: device.id, reason };
      await persistently(
        () => line().ask('POST /teammate/targets/:target/failed', { target: target.id }, { body }),
        ended,
      ).catch((failure) => log.warn('[teammate-choose] failure not told', { code: errCode(failure) }));
    },
  };
}
