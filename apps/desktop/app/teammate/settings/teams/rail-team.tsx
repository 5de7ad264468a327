// The team that is shown, above the list of threads, with the way to its people.
import { ChevronDown, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { StandaloneState } from '../stack/step-context.ts';
import { ITeamSm } from '../you/glyphs.tsx';
import { summary } from './team-people.ts';
import { peopleCount, TeamFace, teamName } from './team-words.tsx';
import './teams.css';
import { teamIsEmpty } from './teams-state.ts';

/**
 * Draws the two buttons above the list of threads: one shows the current team with its face, name
 * and a short line, the other its people and the invitations that wait. Both hold no state; they
 * read the team from sa and only call the callbacks that the caller hands in. Without a current
 * team neither draws anything, and the row is also left out in a personal space, where the header
 * alone remains.
 */
interface RailProps {
  sa: StandaloneState;
  t: Translate;
}

export function RailTeamHeader({ sa, t, onOpen }: RailProps & { onOpen(): void }): ReactNode {
  const { current, people } = sa;
  if (!current) return null;
  const isShared = current.kind !== 'personal';
  const name = teamName(t, current);
  // Until the people are read, the count comes from the team's memberCount and on is 0, so the
  // header shows a plain count without the dot.
  const { people: count, on } = summary(current, people);
  const words = peopleCount(t, count);
  // A team of 5 with 2 online joins both counts; with none online only the count of people stays,
  // and a personal space has fixed words instead.
  const line = !isShared
    ? t('teammateStandalone.teams.justYouRail')
    : on > 0
      ? t('teammateStandalone.sum.join', { a: words, b: t('teammateStandalone.sum.onShort', { count: on }) })
      : words;
  return (
    <button
      type="button"
      className="tp-head"
      aria-haspopup="dialog"
      aria-label={t('teammateStandalone.rail.switchLabel', { team: name })}
      data-testid="rail-team"
      onClick={onOpen}
    >
      <TeamFace ctx={{ sa }} team={current} />
      <span>
        <strong>
          <bdi>{name}</bdi>
          <ChevronDown size={14} aria-hidden="true" />
        </strong>
        <small>
          {isShared && on > 0 && <span className="tp-live" aria-hidden="true" />}
          {line}
        </small>
      </span>
    </button>
  );
}

export interface RailTeamRowProps extends RailProps {
  /** Absent where another door leads there. */
  onInvite?: (() => void) | undefined;
  onPeople(): void;
}

export function RailTeamRow({ sa, t, onInvite, onPeople }: RailTeamRowProps): ReactNode {
  const { current } = sa;
  if (!current || current.kind === 'personal') return null;
  // A list that was read wins over the count in the team's record, even when it is empty: with
  // waiting as [] and pendingInviteCount 2, nothing is shown as waiting.
  const waiting = sa.waiting?.length ?? current.pendingInviteCount ?? 0;
  const people = sa.people?.length ?? current.memberCount ?? 0;
  // All three must hold: a way to invite, the permission for it, and a team that isn't empty. A
  // team of one with nobody invited gets the arrow instead of the button.
  const invites = onInvite && current.permissions['teammate-invite'] && !teamIsEmpty(sa);
  const waits = t(waiting === 1 ? 'teammateStandalone.rail.waitingOne' : 'teammateStandalone.rail.waiting', {
    count: waiting,
  });
  return (
    <div className="tp-row">
      <button type="button" aria-haspopup="dialog" data-testid="rail-people" onClick={onPeople}>
        <ITeamSm />
        <span>
          {t('teammateStandalone.rail.team')}
          <small>
            {peopleCount(t, people)}
            {waiting > 0 && ` · ${waits}`}
          </small>
        </span>
        {!invites && <ChevronRight className="tp-go" size={16} aria-hidden="true" />}
      </button>
      {invites && (
        <button
          type="button"
          className="tp-link"
          aria-haspopup="dialog"
          data-testid="rail-invite"
          onClick={onInvite}
        >
          {t('teammateStandalone.invite.cta')}
        </button>
      )}
    </div>
  );
}
