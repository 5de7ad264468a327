// Who is in the team, what each of them can ask for, and with which computers they are there.
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TeamPerson } from '#shared/teammate/records/teams.ts';
import { Face } from '../../face.tsx';
import { justJoined } from '../../thread/composer/just-joined.ts';
import { type TeamShare, useTeamShare } from '../../thread/reach/use-team-share.ts';
import type { StepContext } from '../stack/step-context.ts';
import { isOnline } from './team-people.ts';
import { askLine, computersText } from './team-words.tsx';
import './teams.css';
import { roleKey } from './roles.ts';

/**
 * Draws people as a list of buttons, each of which opens the step of that person. The list reads
 * the team's share and hands it to its rows, and each row works out its own words and marks from
 * that and the context. People appear in the order in which they are given; nothing is sorted or
 * left out here.
 */
export interface PeopleListProps {
  ctx: StepContext;
  people: readonly TeamPerson[];
  title: string;
}

export function PeopleList({ ctx, people, title }: PeopleListProps): ReactNode {
  // Read here and not in the rows, so that one use of the hook serves the whole list.
  const share = useTeamShare(ctx.tm, ctx.host);
  return (
    <ul className="tp-people" aria-label={title}>
      {people.map((p) => (
        <PersonRow key={p.userId} ctx={ctx} p={p} share={share} />
      ))}
    </ul>
  );
}

function PersonRow({ ctx, p, share }: { ctx: StepContext; p: TeamPerson; share: TeamShare }): ReactNode {
  const { t, sa, go } = ctx;
  const asks = askLine(ctx, share, p);
  // The moment at which the person using the app joined, against which justJoined() is asked about
  // others. The empty object keeps this from failing while the people aren't read or hold no entry
  // for them; the moment is then null.
  const { joinedAt = null } = sa.people?.find(({ isMe }) => isMe) ?? {};
  // Either source is enough for the mark. The clock is read while drawing, so the passing of time
  // alone doesn't take the mark away until the row is drawn again.
  const isNew = sa.fresh.has(p.userId) || justJoined(p, joinedAt, Date.now());
  // One ringing computer is enough, and somebody without computers gets no ring, as some() is
  // false for an empty list.
  const rings = p.computers.some(({ id }) => sa.rings.has(id));
  return (
    <li>
      <button type="button" data-testid={`person-${p.userId}`} onClick={() => go(`person:${p.userId}`)}>
        <Face
          name={p.displayName}
          id={p.userId}
          url={p.avatarUrl}
          dot={isOnline(p) ? 'on' : 'off'}
          ring={rings}
        />
        <span className="tp-words">
          <strong>
            <bdi>{p.displayName}</bdi>
            {p.isMe && <span className="tp-tag">{t('teammateStandalone.people.you')}</span>}
            {isNew && <span className="tp-tag">{t('teammateStandalone.people.new')}</span>}
          </strong>
          <small>{computersText(ctx, p)}</small>
          {asks && <small data-none={asks.none || undefined}>{asks.text}</small>}
        </span>
        <small>{t(roleKey(p))}</small>
        <ChevronRight className="tp-go" size={16} aria-hidden="true" />
      </button>
    </li>
  );
}
