// For tests and measures that begin with a decision: what would be found isn't searched for, and a ref is a path.
import { existsSync, statSync } from 'node:fs';
import { basename } from 'node:path';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { PARTS } from '../../desktop/main/teammate-agent/areas.ts';
import { understandAsk } from '../../desktop/main/teammate-agent/search/understood-ask.ts';

/** Computers that are started from now on don't search. `type` is what their files are. */
export function searchForNothing(type: string): void {
  PARTS.search = async () => () => ({
    understand: async (text, askedAt) => understandAsk(text, new Date(askedAt)),
    find: async () => [],
    findValues: async () => null,
    page: async () => ({ rows: [], next: null }),
    own: {
      index: '',
      roots: () => [],
      find: async () => [],
      findValues: async () => null,
      read: async () => null,
      pathOf: async () => null,
      copies: async () => [],
      sentBefore: async () => null,
      copiesOf: async () => ({}),
      understood: async () => ({ cards: [], gone: [], cursor: 0, total: 0 }),
      understoodCards: async () => [],
      kinSaid: async () => null,
      roleFor: async () => null,
      cueQuestion: async () => null,
      missed: async () => null,
      respelled: async () => null,
      about: async () => [],
    },
    async read(ref) {
      if (!existsSync(ref)) return null;
      const about = { ref, path: ref, name: basename(ref), type, modifiedAt: '', rule: {} as FolderRule };
      return { ...about, sizeBytes: statSync(ref).size, sha256: async () => '', text: async () => null };
    },
  });
}
