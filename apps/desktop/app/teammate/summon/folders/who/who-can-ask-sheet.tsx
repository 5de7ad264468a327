// Changes who may ask for one shared folder, and says what comes of it before it is saved.
import { type ReactNode, useId } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Sheet } from '../../../settings/sheets/sheet.tsx';
import type { ThreadEnv } from '../../../thread/thread-env.ts';
import { Av } from '../../people/avatar.tsx';
import { teamAutoOf, useTeamSwitch } from '../sharing/team-switch.ts';
import { useWhoSheet, type WhoSheet, type WhoSheetGiven } from './use-who-sheet.ts';
import type { WhoChoice } from './who-at-team.ts';
import './who.css';
import { whoSummary } from './who-summary.ts';

/**
 * Draws the sheet from the state in useWhoSheet: a choice for the team it stands on, people to
 * tick when that choice is 'some', then other teams and firms. The components here keep no draft
 * of their own; they show the hook's values and hand clicks back to it. Each change runs through
 * the hook's `next` into the summary, so the words describe the very value that Save would send.
 */
export interface WhoCanAskSheetProps extends WhoSheetGiven {
  env: Pick<ThreadEnv, 't' | 'locale' | 'tm' | 'host' | 'say' | 'conn'>;
}

/**
 * Each value is also the last part of a translation key, so a new choice needs words under that
 * key as well as a case in whoAtTeam.
 */
const CHOICES: readonly WhoChoice[] = ['everyone', 'some', 'nobody'];

export function WhoCanAskSheet(props: WhoCanAskSheetProps): ReactNode {
  const { env, folder, team, teams, firms, onClose } = props;
  const { t, locale, tm, host } = env;
  const sheet = useWhoSheet(props);
  // Radio buttons that share a name exclude one another, so the name has to be unique to this
  // sheet.
  const group = useId();
  // The state of this team's switch, which whoSummary needs before it can say that files go by
  // themselves.
  const auto = teamAutoOf(useTeamSwitch(tm, host), team?.id ?? null);
  // lacksPeople both replaces the summary and disables Save, because an audience without names
  // turns into the whole team. Stop stays usable, as it doesn't depend on the draft.
  const { choice, otherTeams, chosenFirms, next, people, lacksPeople, busy } = sheet;
  // The sheet's team has its radio buttons and is kept out of the ticks, so it can't be set in two
  // places. Without such a team, all teams are ticks.
  const others = teams.filter(({ id }) => id !== team?.id);
  return (
    <Sheet
      title={t('teammate.share.who.title', { folder: folder.name })}
      testId="who-can-ask"
      onClose={onClose}
    >
      {team && (
        <fieldset className="fo-who">
          <legend>{t('teammate.share.who.atTeam', { team: team.name })}</legend>
          {CHOICES.map((one) => (
            <label key={one}>
              <input type="radio" name={group} checked={choice === one} onChange={() => sheet.setChoice(one)} />
              {t(`teammate.share.who.${one}`)}
            </label>
          ))}
        </fieldset>
      )}
      {choice === 'some' && <PeopleList t={t} sheet={sheet} />}
      {sheet.hasLeft && <p className="fo-note">{t('teammate.share.who.left')}</p>}
      {others.length > 0 && (
        <Ticks
          title={t(team ? 'teammate.share.who.otherTeams' : 'teammate.share.who.teams')}
          list={others}
          ticked={otherTeams}
          onToggle={sheet.toggleTeam}
        />
      )}
      {firms && firms.length > 0 && (
        <Ticks
          title={t('teammate.share.who.firms')}
          list={firms}
          ticked={chosenFirms}
          onToggle={sheet.toggleFirm}
        />
      )}
      <p className="fo-summary" role="status">
        {lacksPeople
          ? t('teammate.share.who.tickSomebody')
          : whoSummary({ next, folder, teams, teamId: team?.id ?? null, people, auto }, t, locale)}
      </p>
      <div className="qd-foot">
        <Button look="outline" busy={busy === 'stop'} onClick={() => void sheet.stop()}>
          {t('teammate.share.who.stop')}
        </Button>
        <Button
          look="primary"
          busy={busy === 'save'}
          disabled={lacksPeople}
          testId="who-save"
          onClick={() => void sheet.save()}
        >
          {t('teammate.share.who.save')}
        </Button>
      </div>
    </Sheet>
  );
}

function PeopleList({ t, sheet }: { t: ThreadEnv['t']; sheet: WhoSheet }): ReactNode {
  const { groups, picked, togglePerson } = sheet;
  // Reached when the listed teams have nobody besides the person, or when their people aren't in
  // the hook's record. Ticking another team can fill the groups.
  if (groups.length === 0) return <p className="fo-note">{t('teammate.share.who.nobodyThere')}</p>;
  return groups.map(({ id, name, people }) => (
    <fieldset key={id} className="fo-who">
      <legend dir="auto">{groups.length > 1 ? name : t('teammate.share.who.head')}</legend>
      {people.map(({ userId, displayName, avatarUrl }) => (
        <label key={userId}>
          <input type="checkbox" checked={picked.includes(userId)} onChange={() => togglePerson(userId)} />
          <Av name={displayName} id={userId} url={avatarUrl} size="sm" />
          <span dir="auto">{displayName}</span>
        </label>
      ))}
    </fieldset>
  ));
}

/**
 * Asks for no more than ids and names, so that teams and firms can share one component.
 */
interface TicksProps {
  title: string;
  list: readonly { id: string; name: string }[];
  ticked: readonly string[];
  onToggle(id: string): void;
}

/**
 * The boxes are controlled: a tick shows once onToggle has changed the hook's state. An id in
 * `ticked` that isn't in `list` gets no box but stays in the draft, and so is saved with it.
 */
function Ticks({ title, list, ticked, onToggle }: TicksProps): ReactNode {
  return (
    <fieldset className="fo-who">
      <legend>{title}</legend>
      {list.map(({ id, name }) => (
        <label key={id}>
          <input type="checkbox" checked={ticked.includes(id)} onChange={() => onToggle(id)} />
          <span dir="auto">{name}</span>
        </label>
      ))}
    </fieldset>
  );
}
