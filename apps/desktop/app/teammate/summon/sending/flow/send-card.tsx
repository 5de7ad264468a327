// In place of the list: which files go to whom. Enter sends them.
import { type ReactNode, useRef } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { Av } from '../../people/avatar.tsx';
import type { PeopleDirectory } from '../../people/directory.ts';
import { computersOfNamesakes } from '../../people/namesakes.ts';
import { shortName } from '../../people/short-name.ts';
import { mediaGroup } from '../../words/file-noun.ts';
import { FilePic } from '../send-pic.tsx';
import { type Places, useDevelop } from './card-motion.ts';
import { type ResolvedRecipient, recipientId, recipientName } from './resolve-recipient.ts';
import './send-card.css';
import { mayBePrivate, type SendCardStep } from './send-steps.ts';
import type { SendFlow } from './use-send-flow.ts';

/** So many pictures stand side by side, as tiles. */
const LEAST_GRID = 4;

/**
 * The card keeps no choice of its own. What it shows comes from the flow’s current step, and
 * presses go back through the flow’s choose, toggle, back and confirm.
 */
export interface SendCardProps {
  t: Translate;
  host: TeammateHost;
  flow: SendFlow;
  d: PeopleDirectory;
  /** Where the files lay in the list. */
  before: Places;
}

/** Nothing, as long as the files themselves are shown. */
export function SendCard({ t, host, flow, d, before }: SendCardProps): ReactNode {
  const { ctx, back } = flow;
  // The steps that are left are the card, the choice between namesakes and the unknown name. Each
  // has its own branch below, and they share one section.
  if (ctx.step === 'results') return null;
  return (
    <section className="sm-card" data-testid="summon-card">
      {ctx.step === 'card' && <Card t={t} host={host} flow={flow} card={ctx} d={d} before={before} />}
      {ctx.step === 'which' && (
        <>
          <div role="status">
            <h3>{t('teammate.w3.send.which', { name: ctx.name })}</h3>
          </div>
          {ctx.options.map((who, at) => (
            <button
              key={recipientId(who)}
              type="button"
              className="sm-card-who"
              onMouseDown={stay}
              onClick={() => flow.choose(who)}
            >
              <Who who={who} place={placeOf(who, d)} />
              {at < 9 && (
                <span className="ds-key" aria-hidden="true">
                  {at + 1}
                </span>
              )}
            </button>
          ))}
        </>
      )}
      {ctx.step === 'none' && (
        <>
          <div role="status">
            <h3>{t('teammate.w3.send.nobody', { name: ctx.name })}</h3>
          </div>
          <p>{t('teammate.w3.send.nobodyHint')}</p>
          <Button look="outline" onMouseDown={stay} onClick={back}>
            {t('teammate.w3.send.back')}
          </Button>
        </>
      )}
    </section>
  );
}

/**
 * Gets the step already narrowed to a card, so road, rows and picked are sure to be there. A
 * checkbox is ticked when its ref is in picked, and a change goes to the flow, which has to answer
 * with a new step before the tick moves.
 */
function Card(props: SendCardProps & { card: SendCardStep }): ReactNode {
  const { t, host, flow, card, d, before } = props;
  const { to, road, rows, picked, isWarned } = card;
  const list = useRef<HTMLDivElement>(null);
  // The container reaches the hook as a ref, because its element doesn’t exist until React has put
  // the markup below in place.
  useDevelop(list, before);
  // The short form is used in the road, the warning and the button. The head of the card shows the
  // full name, so the person can still be told from a namesake.
  const name = shortName(recipientName(to), d.people);
  // Counts the ticked files, not the rows: three rows with one tick give 1 and the wording without
  // a number, and 0 disables the button.
  const n = picked.length;
  // Photos are told apart by what they show.
  const isGrid = rows.length >= LEAST_GRID && rows.every((row) => mediaGroup(row) !== 'file');
  // Four pictures become tiles, while three of them, or one plain file among ten, give ordinary
  // rows. In a grid the file name stays in the markup as hidden text, so a tile still has a name.
  // The send button is disabled without a ticked file; before the flow is armed it carries
  // aria-disabled, which announces the state but by itself stops no click.
  return (
    <>
      <div className="sm-card-who" role="status">
        <Who who={to} place={t(`teammate.w3.send.road.${road}`, { name })} />
      </div>
      <div ref={list} className="sm-card-files" data-grid={isGrid || undefined}>
        {rows.map((row) => (
          <label key={row.ref} onMouseDown={stay} data-tile="card-tile" data-ref={row.ref}>
            <input type="checkbox" checked={picked.includes(row.ref)} onChange={() => flow.toggle(row.ref)} />
            <FilePic row={row} host={host} isTile={isGrid} />
            <span className={isGrid ? 'ds-hidden-text' : 'sm-row-text'}>
              <strong dir="auto">{row.name}</strong>
              <small>
                <bdi>{row.folder}</bdi>
              </small>
            </span>
            {mayBePrivate(row) && <em>{t('teammate.w3.send.mayBePrivate')}</em>}
          </label>
        ))}
      </div>
      {isWarned && (
        <p className="sm-card-warning" role="alert">
          {t('teammate.w3.send.warning', { name })}
        </p>
      )}
      <div className="sm-card-acts">
        <Button look="outline" onMouseDown={stay} onClick={flow.back}>
          {t('teammate.w3.send.back')}
        </Button>
        <Button
          look="primary"
          busy={flow.busy}
          disabled={n === 0}
          aria-disabled={!flow.isArmed || undefined}
          testId="summon-card-send"
          onMouseDown={stay}
          onClick={flow.confirm}
        >
          {isWarned
            ? t('teammate.w3.send.anyway')
            : n === 1
              ? t('teammate.w3.send.go_one', { name })
              : t('teammate.w3.send.go', { n: String(n), name })}
          <span className="ds-key" aria-hidden="true">
            ↵
          </span>
        </Button>
      </div>
    </>
  );
}

/**
 * Serves both the head of the card and the choice between namesakes; the caller decides whether
 * the second line tells the road or the team and computer.
 */
function Who({ who, place }: { who: ResolvedRecipient; place: string | undefined }): ReactNode {
  const name = recipientName(who);
  // The contact branch has no picture to offer, so the avatar gets null together with the
  // contact’s id and name.
  const avatarUrl = who.kind === 'teammate' ? who.person.avatarUrl : null;
  return (
    <>
      <Av name={name} id={who.kind === 'teammate' ? who.person.userId : who.contact.id} url={avatarUrl} />
      <span className="sm-row-text">
        <strong dir="auto">{name}</strong>
        <small dir="auto">{place}</small>
      </span>
    </>
  );
}

/** It tells people apart who are called alike, also two of one team. */
function placeOf(who: ResolvedRecipient, { teams, members = [] }: PeopleDirectory): string | undefined {
  // A contact belongs to no workspace, so there is no team or computer to look up.
  if (who.kind !== 'teammate') return undefined;
  const team = teams.find(({ workspaceId }) => workspaceId === who.person.ws)?.name;
  const computer = computersOfNamesakes(members).get(who.person.userId);
  // Either part may be missing. A team “Studio” with a computer “Desk” gives “Studio · Desk”, the
  // team alone gives “Studio”, and neither gives undefined instead of an empty string.
  return [team, computer].filter(Boolean).join(' · ') || undefined;
}

/** The keyboard stays in the line. */
function stay(event: { preventDefault(): void }): void {
  // Pressing the mouse would move the focus to the button. Cancelling mousedown prevents that, and
  // the click that follows still fires.
  event.preventDefault();
}
