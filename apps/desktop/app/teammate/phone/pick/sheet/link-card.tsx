// One photo link: how often it was opened, who asks for what, and turning it off.
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { PickLinkActivity } from '../activity.ts';
import { hearOriginals, leftOutOf, leftToSend } from '../originals.ts';
import type { JoinableTeam, PickDeps } from '../pick-deps.ts';
import { LeftOut } from './left-out.tsx';
import { LinkAddress } from './link-address.tsx';
import { LinkRequest } from './link-request.tsx';
import type { OwnLinks } from './use-links.ts';

export interface LinkCardProps {
  link: PickLinkActivity;
  isNew: boolean;
  links: OwnLinks;
  deps: PickDeps;
  onTurnOff(): Promise<void>;
}

/**
 * Looked up by the number of opens: 0 and 1 have words of their own, and from 2 on the lookup
 * finds nothing and the general words with the figure are taken.
 */
const OPENED = ['teammate.pickLink.openedNever', 'teammate.pickLink.opened_one'];

/**
 * Draws what the service said of the link, and keeps for itself only whether it is open, whether
 * it asks before turning off, and the team. For a new link the address is left out here. Without
 * an address an older link shows a note in its place, and no progress of the originals.
 */
export function LinkCard({ link, isNew, links, deps, onTurnOff }: LinkCardProps): ReactNode {
  const { t, locale } = useTranslation();
  const { id, url, card, count, opens, expiresAt, requests, waiting, owed, originals } = link;
  // A new request opens it. It never closes by itself, under the finger that has just decided.
  const [isOpen, setOpen] = useState(isNew);
  const isAwaited = waiting > 0;
  // Depends on whether somebody waits, not on how many. Going from 0 to 1 opens the card; going
  // from 1 to 2 leaves a card closed that the person has closed meanwhile.
  useEffect(() => {
    if (isAwaited) setOpen(true);
  }, [isAwaited]);
  // The first press only puts the question; the link is turned off by the second button.
  const [isAsking, setAsking] = useState(false);
  const [team, setTeam] = useState<JoinableTeam | null>(null);
  const wantsJoin = requests.some(({ join }) => join);
  // The team is asked for only once a request wants to join. Until the answer is there it stays
  // null, and the requests show no button for inviting.
  useEffect(() => {
    if (wantsJoin) void deps.me().then((me) => setTeam(me.team));
  }, [wantsJoin, deps]);
  // Taken out so that the effect below depends on this function alone, and not on the whole
  // object.
  const { again } = links;
  // Reads the links again as originals arrive, so that the figures on the card follow. A phase
  // with none done yet changes nothing and is passed over. What hearOriginals returns is handed to
  // React as the clean-up.
  useEffect(
    () => hearOriginals(id, (phase) => void (phase.step === 'originals' && phase.done > 0 && again())),
    [id, again],
  );

  const figure = (n: number) => n.toLocaleString(locale);
  const photos = t(count === 1 ? 'teammate.pickLink.count_one' : 'teammate.pickLink.count', {
    n: figure(count),
  });
  // Not all that is owed, but what leftToSend keeps of it, by the same call that readLinks uses to
  // choose what to upload. With 3 originals there and 2 left, the line says 3 of 5.
  const left = leftToSend(id, owed).length;
  // A function and not a finished text: the date is written for the locale that it is called with.
  const day = (locale: string) =>
    new Date(expiresAt).toLocaleDateString(locale, { day: 'numeric', month: 'long' });
  return (
    <details
      className="tt-pick-link"
      open={isOpen}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
      data-testid="photo-link"
    >
      <summary>
        <span>
          <b dir="auto">{card?.title ?? photos}</b>
          <small>
            {[
              card?.title && photos,
              t(OPENED[opens] ?? 'teammate.pickLink.opened', {
                n: figure(opens),
              }),
              t('teammate.pickLink.until', { day }),
            ]
              .filter(Boolean)
              .join(' · ')}
          </small>
        </span>
        {waiting > 0 && (
          <span className="tt-pick-waiting">{t('teammate.pickLink.waiting', { n: figure(waiting) })}</span>
        )}
      </summary>
      {!isNew &&
        (url ? <LinkAddress url={url} /> : <p className="tt-pick-note">{t('teammate.pickLink.noKey')}</p>)}
      {left > 0 && url && (
        <p className="tt-pick-note" role="status">
          {t('teammate.pickLink.originals', {
            done: figure(originals.length),
            of: figure(originals.length + left),
          })}
        </p>
      )}
      <LeftOut names={[...leftOutOf(id).values()]} />
      <ul>
        {requests.map((request) => (
          <LinkRequest key={request.id} request={request} linkId={id} team={team} links={links} />
        ))}
      </ul>
      {isAsking ? (
        <div className="tt-pick-off">
          <p>{t('teammate.pickLink.off.sure')}</p>
          <Button autoFocus onClick={() => setAsking(false)}>
            {t('teammate.pickLink.off.keep')}
          </Button>
          <Button
            look="danger"
            busy={links.marks[id] === 'sending'}
            testId="photo-link-off-sure"
            onClick={() => void onTurnOff()}
          >
            {t('teammate.pickLink.off.do')}
          </Button>
        </div>
      ) : (
        <Button testId="photo-link-off" onClick={() => setAsking(true)}>
          {t('teammate.pickLink.off.do')}
        </Button>
      )}
    </details>
  );
}
