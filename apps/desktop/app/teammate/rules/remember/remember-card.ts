// Whether a file that was sent by hand could go by itself the next time, and what that would take.
import type { RememberHint } from '#shared/teammate/records/offers.ts';
import { firstOf } from '../../thread/people/names.ts';
import { rulesClient, rulesStore } from '../client/rules-client.ts';
import type { GrantInput, RuleGrant, StandingRule } from '../client/types.ts';
import { NAMED_KINDS } from './families.ts';
import { isQuiet, readNoThanks, scopeKey } from './no-thanks.ts';
import { type RememberableSend, rememberStore } from './remember-store.ts';

export interface CardFacts {
  targetId: string;
  deviceId: string;
  hint: RememberHint | undefined;
  requester: { userId: string; name: string };
  workspace: CardTeam | null;
  /** The person has asked their own computers. */
  self: boolean;
  firm: boolean;
}

export interface CardTeam {
  id: string;
  name: string;
  autoSendAllowed?: boolean;
  canChange?: boolean;
}

export interface OfferCard {
  kind: 'offer';
  deviceId: string;
  folder: string;
  folderRoot: string;
  /** Null: it can only be about all of the folder. */
  family: string | null;
  person: { userId: string; name: string };
  /** Only where all of it could get such files. */
  team: { workspaceId: string; name: string } | null;
  /** The team lets nothing go without asking. The person can change that. */
  teamOff: boolean;
  workspaceId: string | null;
  targetId: string;
}

export interface CoveredCard {
  kind: 'covered';
  /** Null when it is the folder's own switch. */
  grant: StandingRule | null;
  folder: string;
  family: string | null;
  who: string;
  byFolderSwitch: boolean;
}

export type RememberCard = { kind: 'none' } | CoveredCard | OfferCard;

/** Whom it is for, and whether it is about this kind of paper or all of the folder. */
export interface RememberScope {
  to: 'person' | 'team';
  what: 'kind' | 'all';
}

const NONE: RememberCard = { kind: 'none' };

export function rememberCard(facts: CardFacts, rules: readonly StandingRule[]): RememberCard {
  const { targetId, deviceId, hint, requester, workspace, self, firm } = facts;
  if (!hint?.folderRoot || self || firm || !deviceId) return NONE;
  const { folder, folderRoot, covered } = hint;
  const inForce = rules.filter(({ on }) => on);
  if (covered === 'folder') {
    const who = workspace?.name ?? '';
    return { kind: 'covered', grant: null, folder, family: null, who, byFolderSwitch: true };
  }
  const by =
    inForce.find(({ id }) => id === covered) ??
    inForce.find(({ grant }) => grant && coversHint(grant, deviceId, hint, requester.userId, workspace?.id));
  if (by) {
    const who = by.grant?.to.kind === 'person' ? firstOf(requester.name) : (workspace?.name ?? '');
    const family = by.grant?.family ?? null;
    return { kind: 'covered', grant: by, folder, family, who, byFolderSwitch: false };
  }
  const teamOff = hint.adminOff === true || workspace?.autoSendAllowed === false;
  if (teamOff && workspace?.canChange !== true) return NONE;
  return {
    kind: 'offer',
    deviceId,
    folder,
    folderRoot,
    family: hint.family && NAMED_KINDS.has(hint.family) ? hint.family : null,
    person: requester,
    team: hint.team && workspace ? { workspaceId: workspace.id, name: workspace.name } : null,
    teamOff,
    workspaceId: workspace?.id ?? null,
    targetId,
  };
}

/** The grant sends this file to this person already. */
export function coversHint(
  { deviceId: of, folder, family, to }: RuleGrant,
  deviceId: string,
  hint: RememberHint,
  userId: string,
  workspaceId: string | undefined,
): boolean {
  if (of !== deviceId || folder !== hint.folderRoot || (family && family !== hint.family)) return false;
  if (to.kind === 'team') return to.workspaceId === workspaceId && hint.team;
  return to.userId === userId && (!to.workspaceId || to.workspaceId === workspaceId);
}

/** What is known of a noted send. `workspace`: what is known of its team by now. */
export function cardOf(
  { targetId, deviceId, hint, requester, workspaceId, workspaceName = '', scope, firm }: RememberableSend,
  rules: readonly StandingRule[],
  workspace?: CardTeam,
): RememberCard {
  const noted = workspaceId ? { id: workspaceId, name: workspaceName } : null;
  const self = scope === 'self';
  const facts = { targetId, deviceId, hint, requester, workspace: workspace ?? noted, self, firm };
  return rememberCard(facts, rules);
}

/** The person is to be asked whether such files may go by themselves. */
export function offerPending(targetId: string, workspace?: CardTeam): boolean {
  const send = rememberStore.sentFor(targetId);
  if (!send?.hint || rememberStore.answered(targetId)) return false;
  const client = rulesClient();
  if (client.kind === 'none' || !client.remember) return false;
  const card = cardOf(send, rulesStore().get().rules, workspace);
  return card.kind === 'offer' && !isQuiet(scopeKey(card), readNoThanks());
}

export function rememberInput(card: OfferCard, { to, what }: RememberScope): GrantInput {
  const { deviceId, folderRoot, folder, person, team, workspaceId, family, targetId } = card;
  return {
    deviceId,
    folder: folderRoot,
    folderName: folder,
    to:
      to === 'team' && team
        ? { kind: 'team', workspaceId: team.workspaceId }
        : { kind: 'person', userId: person.userId, ...(workspaceId && { workspaceId }) },
    ...(to === 'person' && { toName: person.name }),
    family: what === 'kind' ? family : null,
    madeFrom: 'card',
    fromTargetId: targetId,
  };
}
