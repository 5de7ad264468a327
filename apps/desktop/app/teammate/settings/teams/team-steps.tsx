// The steps about a team: which of them is shown, who is in it, and each person's own page.
import { Check } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { normalizeRole, rolesToGive } from '#shared/service/workspace-admin.ts';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Face } from '../../face.tsx';
import { inviteCalls } from '../../onboarding/invites/invite-calls.ts';
import { InviteSheet } from '../../onboarding/invites/views/invite-sheet.tsx';
import { YourInvites } from '../../onboarding/invites/views/your-invites.tsx';
import { useTeamShare } from '../../thread/reach/use-team-share.ts';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import { PersonBlockLine } from './block-line.tsx';
import { goneStep, NotReadYet } from './gone-step.tsx';
import { PeopleList } from './people-list.tsx';
import { RoleSeg } from './role-seg.tsx';
import { roleKey } from './roles.ts';
import { isOnline } from './team-people.ts';
import { askLine, computersText, SummaryLine, TeamFace, teamLine, teamName } from './team-words.tsx';
import './teams.css';

/**
 * Builds the steps for choosing a team, seeing its people, inviting, and one person's page. A
 * builder gets the context, and for a person an id as well, and answers with a title and a body;
 * the bodies read the shared sa and move on through go or close. Where data hasn't been read or
 * somebody isn't found, another body stands in, so the components below can count on having their
 * team or person. Changes to the team are followed by a reload of sa, which the step doesn't wait
 * for.
 */
export const teamsStep: BuildStep = (ctx) => ({
  title: ctx.t('teammateStandalone.teams.title'),
  body: <Teams ctx={ctx} />,
});

/** Another team is shown on this screen; elsewhere the person stays where they are. */
function Teams({ ctx }: { ctx: StepContext }): ReactNode {
  const { sa, t, tm, close } = ctx;
  // The switch is handed to close as a callback instead of being made here. Choosing the team that
  // is already shown only closes the sheet.
  const choose = ({ id }: Team): void =>
    close(() => {
      if (id !== sa.current?.id) void tm.actions.setWorkspace(id);
    });
  // Even somebody alone may have a personal space in this list, so an empty one is taken as not
  // read, not as having no teams.
  if (sa.teams.length === 0) return <NotReadYet sa={sa} t={t} />;
  return (
    <div className="tp-step">
      <ul className="tp-people" aria-label={t('teammateStandalone.teams.title')}>
        {sa.teams.map((team) => (
          <li key={team.id}>
            <button
              type="button"
              aria-current={team.id === sa.current?.id || undefined}
              data-testid="team-choice"
              onClick={() => choose(team)}
            >
              <TeamFace ctx={ctx} team={team} />
              <span className="tp-words">
                <strong>
                  <bdi>{teamName(t, team)}</bdi>
                </strong>
                <small>{teamLine(ctx, team)}</small>
              </span>
              {team.id === sa.current?.id && <Check size={18} aria-hidden="true" />}
            </button>
          </li>
        ))}
      </ul>
      <InviteDoor ctx={ctx} />
    </div>
  );
}

/** Whoever is alone gets a team with the first invitation. */
function InviteDoor({ ctx: { sa, t, go } }: { ctx: StepContext }): ReactNode {
  // Without a current team there is no permission to look at, and the door is left out as well.
  if (!sa.current?.permissions['teammate-invite']) return null;
  return (
    <div className="qd-foot">
      <Button look="primary" testId="people-invite" onClick={() => go('invite')}>
        {t('teammateStandalone.invite.cta')}
      </Button>
    </div>
  );
}

export const peopleStep: BuildStep = (ctx) => {
  const { sa, t } = ctx;
  // The title needs only the team, so it is right even while the body still waits for the people.
  const title = sa.current ? teamName(t, sa.current) : t('teammateStandalone.rail.team');
  return { title, body: <People ctx={ctx} title={title} /> };
};

function People({ ctx, title }: { ctx: StepContext; title: string }): ReactNode {
  const { people, current } = ctx.sa;
  // Only a missing list counts as unread; an empty one is truthy and is drawn as a list with
  // nobody in it.
  if (!people) return <NotReadYet {...ctx} />;
  return (
    <div className="tp-step">
      <SummaryLine ctx={ctx} people={people} team={current} testId="team-summary" />
      <PeopleList ctx={ctx} people={people} title={title} />
      <InviteDoor ctx={ctx} />
    </div>
  );
}

export const inviteStep: BuildStep = (ctx) => {
  const { current } = ctx.sa;
  if (!current) return { title: '', body: <NotReadYet {...ctx} /> };
  const isAlone = current.kind === 'personal';
  // For somebody alone the copy changes only the name, so that the title and the sheet speak of a
  // new team. The id and kind stay those of the personal space, and the record in sa isn't
  // touched.
  const team = isAlone ? { ...current, name: ctx.t('teammateStandalone.invite.newTeam') } : current;
  const title = ctx.t('teammateStandalone.invite.title', { team: team.name });
  return { title, body: <Invite ctx={ctx} team={team} /> };
};

export function Invite({ ctx, team }: { ctx: StepContext; team: Team }): ReactNode {
  const { t, locale, say, tm, host, sa, close } = ctx;
  // The initializer runs once for each mounted sheet, so the calls stay the same object through
  // redraws. Calls given in sa.invites take the place of the real ones.
  const [calls] = useState(() => sa.invites ?? inviteCalls());
  return (
    <InviteSheet
      team={team}
      t={t}
      locale={locale}
      say={say}
      shares={host.caps.shareFolders}
      calls={calls}
      offline={sa.offline}
      onMade={({ teamCreated, teamId }) => {
        // Reads the team again so that the new invitation is counted. By its contract reload never
        // fails and needs no catch, unlike reloadWorkspaces below.
        void sa.reload();
        // Without an answer, the new team is there with the next opening.
        if (teamCreated) void tm.actions.reloadWorkspaces(teamId).catch(() => {});
      }}
      onDone={() => {
        // Not awaited: the sheet closes at once while the read goes on.
        void sa.reload();
        close();
      }}
      after={<YourInvites t={t} locale={locale} teamId={team.id} say={say} />}
    />
  );
}

export const personStep: BuildStep = (ctx, userId) => {
  // Looked up again with each build, so a person who has left the list, or a list that isn't read,
  // leads to the gone step instead of a page with old facts.
  const p = ctx.sa.people?.find((one) => one.userId === userId);
  return p ? { title: p.displayName, body: <Person ctx={ctx} p={p} /> } : goneStep(ctx);
};

/** Owners and admins change what those below them are, and only the owner hands the team over. */
function Person({ ctx, p }: { ctx: StepContext; p: TeamPerson }): ReactNode {
  const { t, tm, host, sa, go } = ctx;
  // The hook is called on every render, also on one's own page, where askLine then answers null.
  const asks = askLine(ctx, useTeamShare(tm, host), p);
  // In a personal space the role is blanked, so being its owner doesn't bring up the button that
  // hands a team over.
  const mine = sa.current?.kind === 'personal' ? '' : sa.current?.role;
  // Somebody counts as below when their role is among those that the viewer's role can give. Both
  // roles are normalised first, so that they are compared in the same terms.
  const isBelow = !p.isMe && rolesToGive(normalizeRole(mine)).includes(normalizeRole(p.role));
  return (
    <div className="tp-step">
      <div className="tp-who">
        <Face name={p.displayName} id={p.userId} url={p.avatarUrl} size="lg" dot={isOnline(p) ? 'on' : 'off'} />
        <div className="tp-words">
          <strong>{t(roleKey(p))}</strong>
          <small>{computersText(ctx, p)}</small>
          {asks && <small data-none={asks.none || undefined}>{asks.text}</small>}
        </div>
      </div>
      {isBelow && <RoleSeg ctx={ctx} p={p} />}
      {isBelow && mine === 'OWNER' && (
        <p>
          <Button look="outline" testId="make-owner" onClick={() => go(`make-owner:${p.userId}`)}>
            {t('teammateStandalone.role.makeOwner')}
          </Button>
        </p>
      )}
      <PersonBlockLine ctx={ctx} p={p} />
    </div>
  );
}
