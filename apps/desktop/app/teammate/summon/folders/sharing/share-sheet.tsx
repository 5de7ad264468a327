// The sheet "Sharing": what the team, or the person or firm of the open thread, can ask for. Where this device shares no
// folders, it says where that is done.
import { type ReactNode, useState } from 'react';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { WithoutAskingDoor } from '../../../rules/pieces/without-asking-door.tsx';
import { Sheet } from '../../../settings/sheets/sheet.tsx';
import type { SlotProps } from '../../../thread/extensions/extension.ts';
import { useTeamShare } from '../../../thread/reach/use-team-share.ts';
import { GetAppArt } from '../../../thread/screen/drawings.tsx';
import { capabilityMatrix, withoutFolders } from '../browser/capabilities.ts';
import { readBrowserFacts } from '../browser/facts.ts';
import { thisDesktopOs } from '../browser/first-screen-facts.ts';
import { FolderLimitLine, GetAppLink } from '../browser/folder-lines.tsx';
import { FolderWho, firmsOf } from '../who/folder-who.tsx';
import { AutoTeamLine } from './auto-team-line.tsx';
import { firstNames } from './first-names.ts';
import { sharedTeam, useTeamShareTitle } from './share-title.ts';
import './sharing.css';
import { TeamShareBody } from './team-share-body.tsx';
import { teamAutoOf, useTeamSwitch } from './team-switch.ts';
import { TryPanel } from './try/try-panel.tsx';

/**
 * One sheet serves a team, a person and a firm. The open thread decides between them through
 * `person` and `firm`, and the chips decide on the team; the title, the rows and the extra lines
 * all follow from these three.
 */
export function ShareSheet({ env, isTheirs = false, onClose = () => {} }: SlotProps): ReactNode {
  const { t, locale, tm, host, conn, say } = env;
  // Unless the sheet was opened for the thread's other side, the thread is left out and the sheet
  // is about the team.
  const th = isTheirs ? env.th : null;
  const share = useTeamShare(tm, host);
  const teamSwitch = useTeamSwitch(tm, host);
  // Null until a chip is pressed. `sharedTeam` then falls back on the current team and after that
  // on the first, so `team` is null only for somebody without teams.
  const [teamId, setTeamId] = useState<string | null>(null);
  const [whoPath, setWhoPath] = useState<string | null>(null);
  const team = sharedTeam(share, teamId);
  // A thread has one kind, so at most one of `person` and `firm` is set. Each also needs its id;
  // without it the sheet speaks of the team.
  const person = th?.kind === 'person' && th.userId ? personOf(th.userId, th.name, tm.state.people) : null;
  const firm = th?.kind === 'firm' && th.connection ? { id: th.connection.id, name: th.name } : null;
  const { title, lede } = useTeamShareTitle(env, teamId, person?.name ?? null, firm?.name);
  // Taken from the team actually shown, not from `teamId`, which may still be null.
  const auto = teamAutoOf(teamSwitch, team?.id ?? null);
  const firms = firmsOf(conn);
  // This return has to stay below the hooks above: React needs them called in the same order on
  // each render, whatever the host can do.
  if (!host.caps.shareFolders) {
    // Without a known system there is neither a drawing nor a link, and the line about the limit
    // stands alone.
    const os = thisDesktopOs();
    return (
      <Sheet title={title} testId="share-sheet" onClose={onClose}>
        <div className="fo-get-app">
          {os && <GetAppArt />}
          <FolderLimitLine t={t} matrix={withoutFolders(capabilityMatrix(readBrowserFacts()))} />
          {os && <GetAppLink t={t} os={os} />}
        </div>
      </Sheet>
    );
  }
  // A firm switches off all that belongs to teams: the chips, the line about automatic sending and
  // the trying out. The keys with the team's id make React start the body and that line afresh
  // when another team is chosen, so a confirmation for one team isn't left standing under the
  // next. `FolderWho` is open for as long as `whoPath` holds a path, which `onWho` sets from
  // within the body.
  return (
    <Sheet title={title} lede={lede} wide testId="share-sheet" onClose={onClose}>
      {share.teams.length > 1 && !firm && (
        <div className="fo-teams" role="group" aria-label={t('teammate.share.who.teams')}>
          {share.teams.map(({ id, name }) => (
            <Chip key={id} isChosen={id === team?.id} onClick={() => setTeamId(id)}>
              {name}
            </Chip>
          ))}
        </div>
      )}
      <TeamShareBody
        // Another team has other rows under way.
        key={team?.id}
        t={t}
        locale={locale}
        tm={tm}
        host={host}
        say={say}
        // What is switched for a team says nothing of a firm.
        team={firm ? null : team}
        share={share}
        inBrowser={false}
        teamSwitch={teamSwitch}
        ceilingOff={auto.kind === 'off'}
        canLift={auto.kind === 'off' && auto.canChange && teamSwitch.allow !== null}
        firms={firms}
        forUserId={person?.userId ?? null}
        forConnectionId={firm?.id ?? null}
        forName={person?.name ?? firm?.name ?? null}
        onWho={setWhoPath}
      />
      {!firm && (
        <AutoTeamLine key={`auto-${team?.id}`} t={t} auto={auto} teamSwitch={teamSwitch} where="share-home" />
      )}
      <WithoutAskingDoor t={t} always />
      {host.trySearch && team && !firm && (
        <TryPanel t={t} host={host} team={team} person={person} version={tm.state.folders} />
      )}
      {whoPath && (
        <FolderWho env={env} path={whoPath} teamId={team?.id ?? null} onClose={() => setWhoPath(null)} />
      )}
    </Sheet>
  );
}

function personOf(
  userId: string,
  name: string,
  people: readonly TeammatePerson[],
): { userId: string; name: string } {
  // `firstNames` leaves out whoever isn't among `people`. The list is then empty, and the default
  // puts the thread's name in its place.
  const [first = name] = firstNames([userId], people);
  return { userId, name: first };
}
