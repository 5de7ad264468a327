// The last ask, as a line that leads back to its answers.
import { Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { answersView } from '../people/answers-view.ts';
import { Av } from '../people/avatar.tsx';
import { type AskDestination, isMyself } from '../people/destination.ts';
import { names } from '../results/names.ts';
import type { SummonState } from '../session/use-summon.ts';

/**
 * Shows the ask held in summon.sent as one button, which calls showSent when pressed, and nothing
 * while there is no such ask. The faces and names come from its destination, the counts from its
 * asks, each turned into a view by answersView. The counts are left out when the destination is
 * the person themselves.
 */
const FACES = 3;

export function Earlier({
  summon,
  t,
}: {
  summon: Pick<SummonState, 'sent' | 'showSent'>;
  t: Translate;
}): ReactNode {
  const { sent, showSent } = summon;
  if (!sent) return null;
  const { asks, dest, text } = sent;
  const views = asks.map(answersView);
  // Adds up one count over the views: with yes 1 of 3 and yes 2 of 4, the sums are "3" and "7".
  const sum = (key: 'yes' | 'of') => String(views.reduce((all, view) => all + view[key], 0));
  const said = t('teammate.w3.summon.saidYes', { yes: sum('yes'), of: sum('of') });
  return (
    <button type="button" className="sm-earlier" data-testid="summon-earlier" onClick={showSent}>
      <span className="sm-faces">
        {dest.people.slice(0, FACES).map(({ userId, name, avatarUrl }) => (
          <Av key={userId} name={name} id={userId} url={avatarUrl} size="sm" />
        ))}
        {dest.people.length === 0 && <Users size={20} aria-hidden="true" />}
      </span>
      <span className="sm-row-text">
        <strong>{t('teammate.w3.summon.still', { names: whoIsAsked(t, dest) })}</strong>
        <small>
          {t('teammate.w3.summon.asked', { text })}
          {!isMyself(dest) && ` · ${said}`}
        </small>
      </span>
    </button>
  );
}

export function whoIsAsked(t: Translate, dest: AskDestination): string {
  // A team comes before the people: a destination that has one is called by the team's name,
  // whatever its list of people holds.
  if (dest.team) return t('teammate.w3.summon.chip.team', { team: dest.team.name });
  if (isMyself(dest)) return t('teammate.w3.summon.chip.me');
  return names(
    t,
    dest.people.map(({ called }) => called),
  );
}
