// Whether a file that was found may be offered, or goes at once, and why it was held. What isn't known counts against
// sending.
import type { FolderRule } from '../records/folder-rule.ts';
import { contains, isWindowsPath, normalizeRulePath } from './rule-path.ts';
import {
  autoGrant,
  connectionAllows,
  inRuleWorkspaces,
  isLegacyRule,
  isShared,
  selfAskAllows,
  strictness,
} from './rule-tests.ts';

export interface DecideInput {
  rule?: FolderRule | null;
  requesterId?: string;
  /** Of the ask. */
  workspaceId?: string;
  /** My own devices ask. */
  self?: boolean;
  /** A firm asks, through a client's connection. */
  connectionId?: string | null;
  /** False for a file that was read whole and holds nothing private. */
  sensitive?: boolean;
  /** How sure it is that this is the file that was asked for. */
  confidence?: number;
  /** The team lets files go without asking. */
  autoSendAllowed?: boolean;
  minConfidence?: number;
}

export interface HeldInput extends DecideInput {
  detail?: { unread?: boolean; flagged?: boolean; close?: boolean };
}

export type Verdict = 'skip' | 'offer' | 'send';
export type HeldReason =
  'skip' | 'ask' | 'legacy' | 'admin-off' | 'unread' | 'sensitive' | 'close-call' | 'unsure';

export const AUTO_SEND_MIN_CONFIDENCE = 0.9;

/** The rule of the innermost folder that holds the file. */
export function ruleForPath(
  rules: readonly FolderRule[] | null | undefined,
  path: string | null | undefined,
): FolderRule | null {
  const file = normalizeRulePath(path);
  if (!Array.isArray(rules) || file === '') return null;
  const isWindowsFile = isWindowsPath(path) || /^[A-Z]:\//.test(file);
  let found: { rule: FolderRule; length: number } | null = null;
  for (const rule of rules as readonly FolderRule[]) {
    const folder = normalizeRulePath(Object(rule).path);
    if (folder === '') continue;
    const ignoresCase = isWindowsFile || isWindowsPath(rule.path);
    const isInside = ignoresCase ? contains(folder.toLowerCase(), file.toLowerCase()) : contains(folder, file);
    if (!isInside) continue;
    const isStronger =
      !found ||
      folder.length > found.length ||
      (folder.length === found.length && strictness(rule) > strictness(found.rule));
    if (isStronger) found = { rule, length: folder.length };
  }
  return found?.rule ?? null;
}

export function inAudience(
  rule: FolderRule | null | undefined,
  requesterId: string | undefined,
  workspaceId: string | undefined,
): boolean {
  if (!rule || typeof requesterId !== 'string' || requesterId === '') return false;
  if (!inRuleWorkspaces(rule, workspaceId)) return false;
  if (rule.audience === 'team') return true;
  const { people } = Object(rule.audience) as { people?: unknown };
  return Array.isArray(people) && people.includes(requesterId);
}

/** The asker may ask for files of the folder. */
export function admitsAsker(
  rule: FolderRule,
  { requesterId, workspaceId }: Pick<DecideInput, 'requesterId' | 'workspaceId'>,
): boolean {
  return isShared(rule) && inAudience(rule, requesterId, workspaceId);
}

export function decide(input: DecideInput): Verdict {
  const why = whyHeld(input);
  if (why === null) return 'send';
  return why === 'skip' ? 'skip' : 'offer';
}

/** Null when nothing holds the file back. */
export function whyHeld(input: HeldInput): HeldReason | null {
  const { rule, workspaceId, self, connectionId, confidence, detail = {} } = input;
  if (!rule || !isShared(rule)) return 'skip';
  if (self === true) return selfAskAllows(rule) ? 'ask' : 'skip';
  if (connectionId) return connectionAllows(rule, connectionId) ? 'ask' : 'skip';
  if (!admitsAsker(rule, input)) return 'skip';
  if (isLegacyRule(rule)) return rule.autoTeams?.length ? 'legacy' : 'ask';
  if (!autoGrant(rule, workspaceId)) return 'ask';
  if (input.autoSendAllowed !== true) return 'admin-off';
  if (input.sensitive !== false) {
    return detail.unread === true && detail.flagged !== true ? 'unread' : 'sensitive';
  }
  const { minConfidence } = input;
  const bar = Number.isFinite(minConfidence) ? minConfidence! : AUTO_SEND_MIN_CONFIDENCE;
  if (!Number.isFinite(confidence) || confidence! < bar) return detail.close === true ? 'close-call' : 'unsure';
  return null;
}
