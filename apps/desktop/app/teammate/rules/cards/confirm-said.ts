// Makes rules of what was said and confirmed: grants where a single person gets folders, plain rules otherwise.
import { createLogger } from '../../../core/log/logger.ts';
import { RulesError } from '../client/refusals.ts';
import type { RulesClient, StandingRule } from '../client/types.ts';
import { normaliseDraft } from '../reading/normalise.ts';
import type { FolderPath, RuleDraft } from '../reading/rule-draft.ts';
import { grantsFromSaid } from '../remember/said-grants.ts';
import { sameRuleAs } from './same-rule.ts';

const log = createLogger('teammate');

export interface Confirmed {
  drafts: RuleDraft[];
  ruleIds: string[];
}

/** When it fails, what was made before stays, and isn't made again by the next try. */
export async function confirmSaid(
  client: RulesClient,
  given: readonly RuleDraft[],
  folderPaths: readonly FolderPath[],
): Promise<Confirmed> {
  const drafts = given.map((draft) => {
    const { unsure: _, ...cleaned } = normaliseDraft(draft);
    return cleaned;
  });
  const granted = drafts.map((draft) => grantsFromSaid(draft, folderPaths));
  const plain = drafts.filter((_, at) => granted[at]!.length === 0);
  const rules = plain.length > 0 ? await savePlain(client, plain) : [];
  const grants = granted.flat();
  for (const grant of grants) {
    if (!client.remember) throw new RulesError('RULES_UNAVAILABLE');
    const rule = await client.remember(grant);
    if (rule) rules.push(rule);
  }
  if (grants.length > 0) log.info('[grant] made', { madeFrom: 'said', n: grants.length });
  return { drafts, ruleIds: [...new Set(rules.map(({ id }) => id))] };
}

async function savePlain(client: RulesClient, drafts: readonly RuleDraft[]): Promise<StandingRule[]> {
  const known = await client.list();
  const same = drafts.map((draft) => {
    const rule = sameRuleAs(draft, known);
    // A rule for the team is for the teams of its time, and one for a folder for the one that was called so: whoever says it
    // again means those of today.
    const isLasting = draft.who.kind !== 'team' && draft.what.folders.length === 0;
    const isThere = isLasting && rule?.on && rule.dailyCap === draft.dailyCap;
    return isThere ? rule : null;
  });
  const fresh = drafts.filter((_, at) => !same[at]);
  const saved = fresh.length > 0 ? await client.save(fresh, 'said') : [];
  return [...saved, ...same.filter((rule) => rule !== null)];
}
