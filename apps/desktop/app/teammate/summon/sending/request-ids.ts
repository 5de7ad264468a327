// What hasn't reached everybody is sent again as the same request: only those get the file then who don't have it yet.
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';

export interface RequestIds {
  /** `what` names the file as it is now, and to whom it goes. */
  idFor(what: string): string;
  hear(status: OwnSendStatus): void;
}

export function requestIds(): RequestIds {
  const ids = new Map<string, string>();
  return {
    idFor(what) {
      const id = ids.get(what) ?? crypto.randomUUID();
      ids.set(what, id);
      return id;
    },
    hear({ clientRequestId, stage, missed = [] }) {
      const isOver = stage === 'stopped' || (stage === 'sent' && missed.length === 0);
      if (!isOver) return;
      for (const [what, id] of ids) if (id === clientRequestId) ids.delete(what);
    },
  };
}
