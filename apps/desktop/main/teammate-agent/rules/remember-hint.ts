// Tells whoever decides that a press could become a rule: from now on, such files of this folder without asking.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { RememberHint } from '#shared/teammate/records/offers.ts';
import { isLegacyRule } from '#shared/teammate/rules/rule-tests.ts';
import type { RuledAsk, RuledFile, RuleVerdict } from '#shared/teammate/standing/verdict.ts';

/** Null where no rule could ever send this file. */
export function rememberHint(
  { family, isPrivate, cameFromOthers }: RuledFile,
  { asker, verdict, rule }: { asker: RuledAsk; verdict: RuleVerdict; rule: FolderRule | null },
): RememberHint | null {
  const isNever = verdict.does === 'hold' || isPrivate !== false || cameFromOthers !== false;
  if (!rule || isLegacyRule(rule) || isNever || asker.self || asker.connectionId) return null;
  const [covered] = verdict.does === 'send' ? verdict.by : [];
  return {
    folder: rule.name,
    folderRoot: rule.path,
    // What a whole team gets goes when the whole team is asked for it.
    team: asker.scope === 'team' && rule.audience === 'team',
    ...(family && { family }),
    ...(covered && { covered }),
    ...(asker.autoSendAllowed !== true && { adminOff: true }),
  };
}
