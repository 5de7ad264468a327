// Sends that were still held when the program ended. Nothing of them has gone, and nothing does by itself: the person is
// shown them by name.
import type { OwnSend, TakenFile, UnsentFile } from '#shared/teammate/records/own-sends.ts';
import type { AgentCore } from '../agent-core.ts';

const MOST = 500;

export async function heldSends(core: AgentCore) {
  const kept = await core.store<{ files: UnsentFile[]; taken?: TakenFile[] }>('held-sends', { files: [] });
  /** Those of an earlier run. */
  const left = new Set(kept.value.files.map(({ clientRequestId }) => clientRequestId));

  async function drop(id: unknown): Promise<void> {
    left.delete(String(id));
    kept.value.files = kept.value.files.filter(({ clientRequestId }) => clientRequestId !== id);
    await kept.keep();
  }

  return {
    async note(order: OwnSend, name: string): Promise<void> {
      kept.value.files = [{ ...order, name }, ...kept.value.files].slice(0, MOST);
      const { ref, to } = order;
      kept.value.taken = [{ ref, to, at: Date.now() }, ...(kept.value.taken ?? [])].slice(0, MOST);
      await kept.keep();
    },
    drop,
    taken: (since: number): TakenFile[] => (kept.value.taken ?? []).filter(({ at }) => at >= since),
    left: (): UnsentFile[] => kept.value.files.filter(({ clientRequestId }) => left.has(clientRequestId)),
  };
}
