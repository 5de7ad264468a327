// The sheet that invites people, in a frame of its own over whatever is shown.
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SheetFrame } from '../../../settings/sheets/sheet-frame.tsx';
import { inviteCalls, type MadeInvite } from '../invite-calls.ts';
import { InviteSheet, type InviteTeam } from './invite-sheet.tsx';
import { canText, TextInvites } from './text-invites-view.tsx';
import { YourInvites } from './your-invites.tsx';

export interface InviteFrameProps {
  team: InviteTeam | null;
  /** Whoever comes can ask for files of this computer. */
  shares: boolean;
  onClose(): void;
  say?(text: string): void;
  /** The first invitation has made a new team. */
  onTeamMade?(teamId: string): void;
}

export function InviteFrame({ team: given, shares, onClose, say, onTeamMade }: InviteFrameProps): ReactNode {
  const { t, locale } = useTranslation();
  // The lazy initialiser makes one object for the life of the frame, shared by the sheet and the
  // text messages.
  const [calls] = useState(() => inviteCalls());
  // `given` is just the first value. From then on the team changes through `noteMade`, not through
  // the prop.
  const [team, setTeam] = useState(given);
  const [isTeamMade, setTeamMade] = useState(false);

  // The sheet and the text messages both report here. A new team replaces the old one in `team`,
  // so the title, the list below and later invitations go over to it: with the id 'own' given and
  // 'new' made, the next link is for 'new'.
  function noteMade({ teamCreated, teamId, teamName }: MadeInvite): void {
    // Should `teamCreated` come with later invitations too, the flag lets the first alone switch
    // the team and call `onTeamMade`.
    if (!teamCreated || isTeamMade) return;
    setTeamMade(true);
    setTeam({ id: teamId, name: teamName });
    onTeamMade?.(teamId);
  }

  return (
    <SheetFrame
      title={t('teammateStandalone.invite.title', { team: team?.name ?? '' })}
      backLabel={t('teammateStandalone.common.back')}
      closeLabel={t('teammateStandalone.common.close')}
      stepKey="invite"
      dir={1}
      testId="invite"
      onClose={onClose}
    >
      <InviteSheet
        team={team}
        t={t}
        locale={locale}
        say={say}
        shares={shares}
        calls={calls}
        onMade={noteMade}
        onDone={onClose}
        after={
          team && (
            <>
              {canText() && (
                <TextInvites t={t} locale={locale} team={team} calls={calls} say={say} onMade={noteMade} />
              )}
              <YourInvites t={t} locale={locale} teamId={team.id} say={say} />
            </>
          )
        }
      />
    </SheetFrame>
  );
}
