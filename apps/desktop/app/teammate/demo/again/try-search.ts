// What a teammate would get for their words, by the folders that the person of the demo shares.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TriedSearch, TryHit } from '#shared/teammate/records/tried-search.ts';
import { decide, ruleForPath } from '#shared/teammate/rules/decide.ts';
import { inRuleWorkspaces, isShared } from '#shared/teammate/rules/rule-tests.ts';
import { score, type WeighedFile, wordsOf } from './corpus.ts';

const MOST_HITS = 8;
/** No user has this id: only what the whole team may have is theirs. */
const ANYBODY = '\0anyone';

export interface TryOptions {
  corpus: readonly WeighedFile[];
  folders: readonly FolderRule[];
  home: string;
  /** Whether the computer knows meanings, too. */
  modelReady: boolean;
}

export function tryIn(
  { corpus, folders, home, modelReady }: TryOptions,
  text: string,
  { asUserId = ANYBODY, workspaceId }: { asUserId?: string; workspaceId: string },
): TriedSearch {
  const words = wordsOf(text);
  const hits = corpus
    .map((file) => ({
      file,
      points: score(modelReady ? file.mean : file.kw, words),
      rule: ruleForPath(folders, `${home}/${file.folder}/${file.name}`),
    }))
    .filter(({ points, rule }) => points > 0 && rule && isShared(rule))
    .sort((a, b) => b.points - a.points)
    .slice(0, MOST_HITS)
    .map(({ file, rule }) => hitOf(file, rule!));
  return { engine: modelReady ? 'meaning' : 'keywords', hits };

  function hitOf({ ref, name, folder, kind, sensitive }: WeighedFile, rule: FolderRule): TryHit {
    const asker = { requesterId: asUserId, workspaceId, confidence: 1, autoSendAllowed: true };
    const verdict = decide({ rule, sensitive: sensitive.length > 0, ...asker });
    const skipWhy = inRuleWorkspaces(rule, workspaceId) ? 'not-in-audience' : 'other-team';
    const { audience } = rule;
    return {
      ref,
      name,
      folder,
      kind,
      verdict,
      ...(verdict === 'skip' && { skipWhy }),
      audience: audience === 'team' ? 'team' : audience.people.length,
    };
  }
}
