// An ask for which nothing shared was found. Its person may find the file themselves, elsewhere on this computer, and send it.
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { AgentAnswering, AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import type { AsksLine } from './asks-line.ts';
import type { ChosenSending } from './chosen-sending.ts';
import { isOfAnother, type List, type OfferedLists } from './offered-lists.ts';

export interface FoundElsewhereOptions extends Pick<AsksLine, 'line' | 'decideAs'> {
  lists: OfferedLists;
  /** What concerns one ask happens one after another. */
  inTurn<T>(askId: string, work: () => Promise<T>): Promise<T>;
  begin: ChosenSending['begin'];
}

export function foundElsewhere(
  core: AgentCore,
  { lists, line, decideAs, inTurn, begin }: FoundElsewhereOptions,
): Pick<AgentAnswering, 'unanswered' | 'sendFound'> {
  const { device, person } = core;

  async function unanswered(targetId: string): Promise<ReceivedAsk | null> {
    const list = await lists.find(targetId);
    if (!list || !isWithoutResult(list)) return null;
    // Whoever presses is told at once that the service is away, and can press again.
    const query = { box: 'received', deviceId: device.id } as const;
    const answer = await line()
      .ask('GET /teammate/asks/:ask', { ask: list.value.askId }, { query })
      .catch((error) => {
        throw 'status' in Object(error) ? error : new AgentError('OFFLINE', 503);
      });
    const ask = answer.ask as ReceivedAsk;
    const isTheirs = ask.target.id === targetId && ask.requester.userId !== person.userId;
    return isTheirs && !isOfAnother(ask, list.value) && isUndecided(ask.target) ? ask : null;
  }

  return {
    unanswered,
    async sendFound(targetId, loose) {
      const asked = await unanswered(targetId);
      if (!asked) throw new AgentError('AlreadyDecided', 409);
      await inTurn(asked.id, async () => {
        const list = await lists.of(targetId, asked.id);
        // Another window may have been quicker.
        if (!isWithoutResult(list)) throw new AgentError('AlreadyDecided', 409);
        if (core.rules.locks(loose, ruledAsk(core, asked, false))) throw new AgentError('blocked', 403);
        const ask = await decideAs(asked);
        const { ref, sha256 } = loose;
        const files = [{ ref, sha256 }];
        await begin(list, { ask, files, mode: 'item', decidedBy: device.id, loose });
      });
    },
  };
}

/** Nothing that is shared answers it, and nothing was decided. */
function isWithoutResult({ value: { state, later, offer } }: List): boolean {
  return state === 'open' && !later && offer?.candidates.length === 0 && !offer.answers?.length;
}
