// Somebody who has opened a photo link asks for some of the originals.
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { PickRequestActivity } from '../activity.ts';
import { contactKind, type JoinableTeam } from '../pick-deps.ts';
import type { OwnLinks } from './use-links.ts';

export interface LinkRequestProps {
  request: PickRequestActivity;
  /**
   * A decision is sent with both the link and the request, so the request alone isn't enough.
   */
  linkId: string;
  /** That the sender may invite to. */
  team: JoinableTeam | null;
  links: OwnLinks;
}

/**
 * Has two parts that don't depend on each other. The decision shows two buttons while the request
 * is pending, and afterwards a word for how it went. The invitation appears only if the person
 * wants to join, there is a team to invite to, and contactKind recognises the contact; it may
 * stand there before or after the decision.
 */
export function LinkRequest({ request, linkId, team, links }: LinkRequestProps): ReactNode {
  const { t, locale } = useTranslation();
  const { id, name, contact, join, items, status, taken } = request;
  // Tells how far each action has come. Declining is marked as disabled as soon as there is any
  // mark for the request, while approving looks busy only as long as the mark is "sending".
  const { marks } = links;
  const n = items.length.toLocaleString(locale);
  // The invitation has its own key beside that of the decision, "j" before the same id. With one
  // key for both, approving would also make the invitation look busy. Once it is "done" the button
  // stays disabled and says so.
  const invited = marks[`j${id}`];
  return (
    <li className="tt-pick-request" data-testid="photo-link-request">
      <span>
        <span dir="auto">{name ?? t('teammate.pickLink.somebody')}</span>
        <small dir="auto">
          {[
            contact,
            t(items.length === 1 ? 'teammate.pickLink.asks_one' : 'teammate.pickLink.asks', { n }),
            status === 'approved' &&
              taken > 0 &&
              t('teammate.pickLink.taken', { n: taken.toLocaleString(locale) }),
          ]
            .filter(Boolean)
            .join(' · ')}
        </small>
      </span>
      {status === 'pending' ? (
        <>
          <Button
            look="outline"
            testId="photo-link-decline"
            aria-disabled={marks[id] !== undefined}
            onClick={() => void links.decide(linkId, id, 'decline')}
          >
            {t('teammate.pickLink.decline')}
          </Button>
          <Button
            look="primary"
            testId="photo-link-approve"
            busy={marks[id] === 'sending'}
            onClick={() => void links.decide(linkId, id, 'approve')}
          >
            {t('teammate.pickLink.approve')}
          </Button>
        </>
      ) : (
        <small>{t(status === 'approved' ? 'teammate.pickLink.approved' : 'teammate.pickLink.declined')}</small>
      )}
      {join && team && contactKind(contact) && (
        <>
          <small>{t('teammate.pickLink.addLine')}</small>
          <Button
            look="outline"
            testId="photo-link-add"
            busy={invited === 'sending'}
            disabled={invited === 'done'}
            onClick={() => void links.add(team, id, contact)}
          >
            {t(invited === 'done' ? 'teammate.pickLink.invited' : 'teammate.pickLink.add', { team: team.name })}
          </Button>
        </>
      )}
    </li>
  );
}
