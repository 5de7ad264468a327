// What concerns one ask happens one after another.

export interface Turns {
  inTurn<T>(askId: string, work: () => Promise<T>): Promise<T>;
  /** Settles once all that was begun has ended. */
  ended(): Promise<void>;
}

export function turnsOfAsks(): Turns {
  const queues = new Map<string, Promise<unknown>>();
  return {
    inTurn(askId, work) {
      const turn = (queues.get(askId) ?? Promise.resolve()).then(work, work);
      const settled = turn.catch(() => {});
      queues.set(askId, settled);
      void settled.then(() => {
        if (queues.get(askId) === settled) queues.delete(askId);
      });
      return turn;
    },
    async ended() {
      await Promise.allSettled(queues.values());
    },
  };
}
