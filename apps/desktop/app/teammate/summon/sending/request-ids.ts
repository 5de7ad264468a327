// What has failed is sent again as the same request: of several people, only those get the file then who don't have it yet.
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';

export interface RequestIds {
  /** `what` names the file as it is now, and to whom it goes. */
  idFor(what: string): string;
  hear(status: Pick<OwnSendStatus, 'clientRequestId' | 'stage'>): void;
}

export function requestIds(): RequestIds {
  const ids = new Map<string, string>();
  return {
    idFor(what) {
      const id = ids.get(what) ?? crypto.randomUUID();
      ids.set(what, id);
      return id;
    },
    hear({ clientRequestId, stage }) {
      if (stage !== 'sent' && stage !== 'stopped') return;
      for (const [what, id] of ids) if (id === clientRequestId) ids.delete(what);
    },
  };
}
