// What somebody would get for their words: the same search and the same rules as for a real ask, and nothing leaves.
import { isId } from '#shared/teammate/patterns.ts';
import type { TriedSearch, TryHit } from '#shared/teammate/records/tried-search.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { inRuleWorkspaces, isShared } from '#shared/teammate/rules/rule-tests.ts';
import type { RuledAsk } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';
import { ruledFile } from '../rules/ruled-file.ts';

const MOST_HITS = 8;
/**
 * Longer words are cut, not refused: of 600 characters, the first 500 are searched for.
 */
const TEXT_CHARS = 500;
/** No user has this id: only what the whole team may have is theirs. */
const ANYBODY = '\0anyone';

export function tryVerbs(core: AgentCore): Verbs {
  return {
    async trySearch(given): Promise<TriedSearch> {
      const [text, options] = Array.isArray(given) ? given : [];
      // `Object` turns missing options into an empty object, so that taking them apart can't
      // throw. The default stands in for `undefined` only: a null `asUserId` is refused below.
      const { asUserId = ANYBODY, workspaceId } = Object(options) as {
        asUserId?: unknown;
        workspaceId?: unknown;
      };
      if (typeof text !== 'string' || typeof asUserId !== 'string' || !isId(workspaceId))
        throw new AgentError('BAD_ASK', 400);
      const folders = core.folders.list();
      // Without a service, or when it fails, the search still runs; `autoSendAllowed` is then
      // false, as for a workspace that isn't in the config.
      const config = await core.service?.ask('GET /teammate/config', {}).catch(() => null);
      const team = config?.workspaces.find((one) => one.workspaceId === workspaceId);
      // `self` stays false whatever id is given, so the rules judge even the person's own id as
      // another asker.
      const asker: RuledAsk = {
        requesterId: asUserId,
        workspaceId,
        scope: asUserId === ANYBODY ? 'team' : 'person',
        self: false,
        connectionId: null,
        autoSendAllowed: team?.autoSendAllowed === true,
      };
      const ask = await core.search.understand(text.slice(0, TEXT_CHARS), new Date().toISOString());
      // The limit counts before the rules do: if 8 are found and `hitFor` drops 3, 5 hits are
      // left, and no others are fetched in their place.
      const found = await core.search.find(ask, { folders, limit: MOST_HITS });
      return { engine: 'keywords', hits: found.flatMap((file) => hitFor(file, asker) ?? []) };
    },
  };

  function hitFor(file: FoundFile, asker: RuledAsk): TryHit | null {
    const rule = ruleForPath(core.folders.list(), file.path);
    // A file without a shared rule is left out altogether, while one that is judged 'skip' stays
    // in the list with its reason.
    if (!rule || !isShared(rule)) return null;
    const { ref, name, folder, kind } = file;
    const { does } = core.rules.judge(ruledFile(core, file), asker);
    if (does === 'lock') return null;
    // A held file is told as 'offer'; 'lock' has already returned, and other verdicts pass
    // unchanged.
    const verdict = does === 'hold' ? 'offer' : does;
    const { audience } = rule;
    return {
      ref,
      name,
      ...(folder && { folder }),
      ...(kind && { kind }),
      verdict,
      ...(verdict === 'skip' && {
        skipWhy: inRuleWorkspaces(rule, asker.workspaceId) ? 'not-in-audience' : 'other-team',
      }),
      audience: audience === 'team' ? 'team' : audience.people.length,
    };
  }
}
