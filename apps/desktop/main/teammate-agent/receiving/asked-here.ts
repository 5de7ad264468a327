// Which asks the person has sent from this computer, and to whom. Its windows tell at the press: the service could name any
// other ask, and have a file that nobody wanted put among the downloads.
import { isId } from '#shared/teammate/patterns.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';

interface AskHere {
  askId: string;
  ownerIds: string[];
  at: number;
}

const MOST = 5000;
/** An ask lives for a week, and what was sent for it for another one. */
const KEPT_MS = 15 * 24 * 3600_000;

export async function askedHere(core: Pick<AgentCore, 'store'>) {
  const asks = await core.store<AskHere[]>('asked-here', []);
  return {
    async note(askId: string, ownerIds: readonly string[]): Promise<void> {
      if (!isId(askId) || !Array.isArray(ownerIds) || !ownerIds.every(isId))
        throw new AgentError('BAD_ASK', 400);
      const now = Date.now();
      const others = asks.value.filter((one) => one.askId !== askId && now - one.at < KEPT_MS);
      asks.value = [{ askId, ownerIds, at: now }, ...others].slice(0, MOST);
      await asks.keep();
    },
    /** Whether that person was asked. */
    has: ({ askId, ownerId }: { askId: string; ownerId: string | undefined }): boolean =>
      asks.value.some((one) => one.askId === askId && one.ownerIds.some((id) => id === ownerId)),
  };
}
