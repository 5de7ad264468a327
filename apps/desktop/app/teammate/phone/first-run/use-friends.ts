// Finds the person's contacts who are here already, and texts an invitation to one of them.
import { useRef, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { nativeHaptic } from '../../../core/phone/share-and-touch.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { type ContactsCalls, contactsCalls } from '../../onboarding/invites/contacts-calls.ts';
import { type Friend, findFriends } from '../../onboarding/invites/find-friends.ts';
import { type GrowApi, growApi } from '../../onboarding/invites/grow-api.ts';
import { rememberAddress, rememberLink } from '../../onboarding/invites/invite-book.ts';
import { type InvitesApi, invitesApi } from '../../onboarding/invites/invites-api.ts';
import { textInvites } from '../../onboarding/invites/text-invites.ts';
import { refusalCode } from '../../onboarding/layer/invite/redeem-failure.ts';
import { myCallingCode } from './calling-code.ts';

/**
 * One state at a time: go moves from 'ready' through 'working' to 'found', 'denied' or 'error'. An
 * empty friends list is still 'found', and the key of an error is a key for translation, not a
 * text.
 */
export type FriendsView =
  | { is: 'ready' | 'denied' }
  | { is: 'working'; done: number; of: number }
  | { is: 'found'; friends: readonly Friend[] }
  | { is: 'error'; key: string };

export interface FriendsProps {
  /** To which they are invited. */
  team: { id: string } | null;
  locale: string;
  t: Translate;
  contacts?: ContactsCalls;
  grow?: Pick<GrowApi, 'settings' | 'match'>;
  invites?: Pick<InvitesApi, 'create' | 'revoke'>;
}

const log = createLogger('phone-first-run');

/**
 * go does the search and drives view; invite handles one found friend and touches only invited,
 * inviting and missed, so a failed invitation leaves the list on screen. The three sets of calls
 * can be passed in, and fall back to the real ones.
 */
export function useFriends({ team, locale, t, ...calls }: FriendsProps) {
  const { contacts = contactsCalls(), grow = growApi(), invites = invitesApi() } = calls;
  const [view, setView] = useState<FriendsView>({ is: 'ready' });
  const [invited, setInvited] = useState<ReadonlySet<string>>(new Set());
  /** The friend to whom a message is being written. */
  const [inviting, setInviting] = useState<string | null>(null);
  /** The name of whoever the last invitation didn't get to. */
  const [missed, setMissed] = useState<string | null>(null);
  // A ref beside the inviting state, because state changes only with the next render: a second tap
  // before that would still read null and start a second message.
  const isInviting = useRef(false);
  const isShown = useIsShown();

  async function go(): Promise<void> {
    setView({ is: 'working', done: 0, of: 0 });
    try {
      // Settings that can't be had don't end the search; the calling code is then worked out from
      // null and the locale.
      const settings = await grow.settings().catch(() => null);
      const found = await findFriends(await myCallingCode(settings?.cc ?? null, locale), {
        ...contacts,
        match: grow.match,
        onProgress: (done, of) => setView({ is: 'working', done, of }),
      });
      if (found.kind === 'denied') return setView({ is: 'denied' });
      const { friends, checked } = found;
      log.info('friends', { checked, matched: friends.length });
      setView({ is: 'found', friends });
      if (friends.length > 0) nativeHaptic('success');
    } catch (error) {
      // Reached by whatever the search throws. Only 'RateLimited' has its own text, every other
      // code gets the general one.
      const code = refusalCode(error);
      log.warn('friends failed', { code });
      const isTooOften = code === 'RateLimited';
      setView({
        is: 'error',
        key: isTooOften ? 'teammate.w3.friends.errLimit' : 'teammate.w3.friends.errGeneric',
      });
    }
  }

  async function invite({ h, localName, phone }: Friend): Promise<void> {
    // Without a team, a phone number or a free turn, this returns silently and changes no state.
    if (!team || !phone || isInviting.current) return;
    isInviting.current = true;
    setInviting(h);
    setMissed(null);
    try {
      const outcomes = await textInvites(
        [{ name: localName, phones: [phone] }],
        {
          // The link is written to the invite book as soon as it is made, before the message is
          // composed.
          async makeLink() {
            const made = await invites.create(team.id, 'link', undefined, locale, 'messages');
            // Whoever is alone gets a team with it.
            rememberLink(made.id, made.url, made.workspaceId);
            return made;
          },
          compose: contacts.compose,
          revoke: invites.revoke,
          remember: rememberAddress,
          body: (url) => t('teammate.w3.friends.smsBody', { url }),
        },
        () => !isShown(),
      );
      // A new Set, since React would ignore the same one changed in place. A result that is
      // neither 'sent' nor 'failed' leaves both invited and missed alone, so the friend can be
      // tried again.
      if (outcomes.some(({ result }) => result === 'sent')) setInvited((before) => new Set([...before, h]));
      if (outcomes.some(({ result }) => result === 'failed')) setMissed(localName);
    } catch (error) {
      log.warn('invite failed', { code: refusalCode(error) });
      setMissed(localName);
    } finally {
      // Runs after success and failure alike; if the ref stayed true, no further friend could be
      // invited.
      isInviting.current = false;
      setInviting(null);
    }
  }

  return { view, invited, inviting, missed, go, invite };
}
