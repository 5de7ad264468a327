// How what a grant covers is named: by a kind of paper, as people say it.
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { RuleGrant } from '../client/types.ts';
import type { GrantNames } from '../lines/groups.ts';
import { capFirst } from '../words/word-pieces.ts';

/** Those that have a word of their own. For any other kind nobody is asked: it couldn't be said what goes. */
export const NAMED_KINDS: ReadonlySet<string> = new Set([
  '1099',
  'certificate',
  'contract',
  'delivery-note',
  'ein-letter',
  'expense-report',
  'floor-plan',
  'insurance-policy',
  'invoice',
  'lease',
  'meeting-notes',
  'nda',
  'proposal',
  'purchase-order',
  'quote',
  'receipt',
  'report',
  'w9',
]);

/** "invoices"; empty for a kind without a word. */
export function kindWord(t: Translate, family: string): string {
  return NAMED_KINDS.has(family) ? t(`teammate.remember.kind.${family}`) : '';
}

/** Without a kind it is anything. A kind without a word is never said to be more than that. */
export function whatWords(t: Translate, family: string | null | undefined): string {
  if (!family) return t('teammate.remember.anything');
  return kindWord(t, family) || t('teammate.remember.oneKind');
}

/** "Invoices in Taxes". */
export function grantWhat(t: Translate, locale: string, { family, folderName: folder }: RuleGrant): string {
  if (!family) return t('teammate.remember.row.folderAll', { folder });
  return capFirst(t('teammate.remember.row.kindIn', { what: whatWords(t, family), folder }), locale);
}

/** "Ben", or "everyone at Harbour Studio". */
export function recipientWords(t: Translate, { to, toName }: RuleGrant, names: GrantNames): string {
  if (to.kind === 'person') return firstOf(names.person(to.userId) ?? toName ?? t('teammate.remember.someone'));
  const team = names.team(to.workspaceId) ?? t('teammate.remember.yourTeam');
  return t('teammate.remember.everyoneAt', { team });
}
