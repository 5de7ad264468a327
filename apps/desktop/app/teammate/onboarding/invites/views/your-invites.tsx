// The person's invitations into a team that are still open, and how to stop them.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { OpenTeamInvite } from '#shared/teammate/records/invites.ts';
import { copyWords } from '../../../../core/host/copy-text.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Row, Section } from '../../../../core/kit/rows/rows.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { useStore } from '../../../../core/store.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { subscribeTeammateEvent, TEAMMATE_TEAM_EVENTS } from '../../../settings/teams/team-events.ts';
import { refusalCode } from '../../layer/invite/redeem-failure.ts';
import { addressOf, bookChanges, linkOf } from '../invite-book.ts';
import { changedInvite, inviteCalls } from '../invite-calls.ts';
import { type InvitesApi, invitesApi } from '../invites-api.ts';
import { inviteErrorKey } from '../rule-line.ts';

export interface YourInvitesProps {
  t: Translate;
  locale: string;
  teamId: string;
  say?: ((text: string) => void) | undefined;
  api?: InvitesApi;
  /** Tells of every change of a team. */
  follow?: typeof subscribeTeammateEvent;
}

/**
 * Made once for the module: as a default made anew at each drawing, it would defeat the memo on
 * api below and change calls every time.
 */
const API = invitesApi();
const DAY_MS = 24 * 3600_000;

/** Nothing while there are none, and for those who may not see them. */
export function YourInvites(props: YourInvitesProps): ReactNode {
  const { t, teamId, say, api = API, follow = subscribeTeammateEvent } = props;
  const calls = useMemo(
    () => inviteCalls({ invites: api.list, stopInvite: (_, id) => api.revoke(id) }, api),
    [api],
  );
  const words = (error: unknown) => t(inviteErrorKey(refusalCode(error)));
  const { answer, again } = useAnswer('tm-invites', teamId, () => calls.listInvites(teamId), words);
  // The value isn't used, but the subscription is: addressOf and linkOf read the book while
  // drawing, and without it a change there wouldn't show.
  useStore(bookChanges);
  const newest = useStore(changedInvite);
  useEffect(() => {
    // Invitations made or taken back elsewhere in the app arrive here. News about another team is
    // passed over.
    if (newest?.teamId === teamId) void again();
  }, [newest, teamId, again]);
  // Somebody has come by one of them, or another admin has stopped it.
  useEffect(
    () => follow(TEAMMATE_TEAM_EVENTS.changed, (change) => void (change.teamId === teamId && again())),
    [follow, teamId, again],
  );
  const stop = useAction(
    'tm-invite-stop',
    async (id: string) => {
      await calls.stopInvite(teamId, id);
      // Set only once the stop has succeeded. isStopped is what makes the invite sheet drop its
      // link if it is this very one.
      changedInvite.set({ teamId, inviteId: id, isStopped: true });
      say?.(t('teammateStandalone.invite.stopped'));
      await again();
    },
    words,
    { inNotice: true },
  );
  const renew = useAction(
    'tm-invite-resend',
    async (id: string) => {
      try {
        // The new link is copied at once, and whether that worked decides only which notice is
        // said, not whether the renewal counts.
        const { url } = await calls.resend(teamId, id);
        const isThere = await copyWords(url);
        say?.(t(isThere ? 'teammateStandalone.invite.copied' : 'teammateStandalone.invite.copyFailed'));
      } finally {
        // The old one may be gone even where there is no new one.
        await again();
      }
    },
    words,
    { inNotice: true },
  );
  // Shared by all rows: while one invitation is stopped or renewed, no other can be. Copying a
  // known link stays possible.
  const isBusy = stop.isBusy || renew.isBusy;
  // The answer can hold other people's invitations, too. Before it has come, this is undefined,
  // and the section stays away just as with an empty list.
  const invites = answer?.filter(({ mine }) => mine);
  if (!invites?.length) return null;
  return (
    <Section title={t('teammateStandalone.invite.open')} testId="open-invites">
      {invites.map((invite) => (
        <Row
          key={invite.id}
          title={<bdi>{addressOf(invite.id) ?? t(`teammateStandalone.invite.some.${invite.kind}`)}</bdi>}
          sub={[usesOf(t, invite), endOf(t, invite)].filter(Boolean).join(' · ')}
          control={
            <>
              {linkOf(invite.id) ? (
                <CopyOld t={t} link={linkOf(invite.id)} say={say} />
              ) : (
                <Button disabled={isBusy} onClick={() => void renew.run(invite.id)}>
                  {t('teammateStandalone.invite.newLink')}
                </Button>
              )}
              <Button look="outline" disabled={isBusy} onClick={() => void stop.run(invite.id)}>
                {t('teammateStandalone.invite.stop')}
              </Button>
            </>
          }
        />
      ))}
    </Section>
  );
}

/**
 * Each row has its own copied state, and as rows are keyed by invitation, it stays with the right
 * one when the list is read again.
 */
function CopyOld({ t, link, say }: Pick<YourInvitesProps, 't' | 'say'> & { link: string | null }): ReactNode {
  const [isCopied, setCopied] = useState(false);
  if (!link) return null;
  return (
    <Button
      onClick={async () => {
        const isThere = await copyWords(link);
        // A failed copy also takes back an earlier success, so the button offers the first copy
        // again instead of another one.
        setCopied(isThere);
        say?.(t(isThere ? 'teammateStandalone.invite.copied' : 'teammateStandalone.invite.copyFailed'));
      }}
    >
      {t(isCopied ? 'teammateStandalone.invite.copyAgain' : 'teammateStandalone.invite.copy')}
    </Button>
  );
}

function usesOf(t: Translate, { uses, maxUses }: OpenTeamInvite): string {
  // With 2 of 5 uses taken, both numbers are told. For a single use the empty string is filtered
  // out by the row, along with the dot between the parts.
  return maxUses > 1 ? t('teammateStandalone.invite.uses', { uses, count: maxUses }) : '';
}

function endOf(t: Translate, { expiresAt }: OpenTeamInvite): string {
  // Rounded up, so 30 hours left are 1.25 days and count as 2. One that has just run out gives 0
  // instead of a negative number.
  const days = Math.max(0, Math.ceil((Date.parse(expiresAt) - Date.now()) / DAY_MS));
  // A function of the locale, so the wording is made for whichever one it is called with. Because
  // of numeric 'auto', in English 0 reads "today" and 1 "tomorrow".
  const when = (locale: string) => new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(days, 'day');
  return t('teammateStandalone.invite.ends', { when });
}
