// The person has sent a file by hand. Such files could go by themselves from now on: to this person and of this kind, unless they
// choose more.

import { type ReactNode, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import { RulesError } from '../client/refusals.ts';
import { rulesClient, rulesStore } from '../client/rules-client.ts';
import { AnswerFailed } from '../pieces/answer-failed.tsx';
import { SlotMenu } from '../pieces/slot-menu.tsx';
import { whatWords } from './families.ts';
import { rememberNo, rememberYes, scopeKey } from './no-thanks.ts';
import { type OfferCard, type RememberScope, rememberInput } from './remember-card.ts';
import { type RememberableSend, rememberStore } from './remember-store.ts';
import { SLOT_MARKS, type SlotName, slotted } from './slotted.ts';

/**
 * `card` says what can be offered, `send` is the noted file behind it. `onSettled` runs after a
 * refusal or after a yes that went through, and not after a failed one, so the card stays for
 * another try.
 */
export interface RememberOfferProps {
  card: OfferCard;
  send: RememberableSend;
  t: Translate;
  /** Earlier files that speak for it. */
  before?: readonly string[];
  /** The card has given way, and the keyboard is nowhere. */
  onSettled?(): void;
}

const log = createLogger('teammate');

export function RememberOffer({ card, send, t, before = [], onSettled }: RememberOfferProps): ReactNode {
  const { family, team, person, folder, targetId } = card;
  // Starts at the narrowest choice there is: one person, and one kind of paper. Without a family
  // there is no kind to name, so it has to start at all of the folder, and no menu then offers
  // 'kind'.
  const [scope, setScope] = useState<RememberScope>({ to: 'person', what: family ? 'kind' : 'all' });
  // The action uses the scope of the current render. Both menus are disabled while it is busy, so
  // the sentence on screen keeps matching what was asked for.
  const yes = useAction(
    'remember',
    () => makeGrant(card, scope, send),
    () => t('teammate.remember.error'),
  );
  // Without a team the name in `who.team` is undefined, but that text is then never shown: the
  // slot holds the person's name alone.
  const who = { person: firstOf(person.name), team: t('teammate.remember.everyoneAt', { team: team?.name }) };
  const what = { kind: whatWords(t, family), all: t('teammate.remember.anything') };

  // One node for each place in the sentence. A place becomes a menu only where there is a real
  // choice, and plain words otherwise. Each menu changes its own half of the scope and copies the
  // other.
  const slots: Record<SlotName, ReactNode> = {
    folder: <bdi>{folder}</bdi>,
    who: team ? (
      <SlotMenu
        label={t('teammate.remember.offer.whoLabel')}
        words={who[scope.to]}
        value={scope.to}
        choices={[
          { value: 'person', label: who.person },
          { value: 'team', label: who.team, note: t('teammate.remember.row.askedTeam') },
        ]}
        disabled={yes.isBusy}
        onChoose={(to) => setScope({ ...scope, to })}
      />
    ) : (
      <bdi>{who.person}</bdi>
    ),
    what: family ? (
      <SlotMenu
        label={t('teammate.remember.offer.whatLabel')}
        words={what[scope.what]}
        value={scope.what}
        choices={[
          { value: 'kind', label: what.kind },
          { value: 'all', label: what.all, note: t('teammate.remember.offer.alsoLater') },
        ]}
        disabled={yes.isBusy}
        onChoose={(chosen) => setScope({ ...scope, what: chosen })}
      />
    ) : (
      what.all
    ),
  };
  // The marks go in as the translation's values, so the translated text decides the order of the
  // places. `slotted` then cuts at the marks, and each place is filled from `slots`. The key
  // follows `scope.what`, so choosing all of the folder can change the whole sentence.
  const sentence = t(`teammate.remember.offer.${scope.what}`, SLOT_MARKS);
  return (
    <section className="ru-card" data-testid="remember-offer" aria-label={t('teammate.remember.offer.label')}>
      <p className="ru-sentence">
        {slotted(sentence).map((part, at) => (
          <span key={at}>{'text' in part ? part.text : slots[part.slot]}</span>
        ))}
      </p>
      {before.length > 0 && (
        <p className="ru-quiet">{t('teammate.remember.offer.before', { files: before.join(', ') })}</p>
      )}
      {card.teamOff && <p className="ru-quiet">{t('teammate.remember.offer.teamOff')}</p>}
      <div className="ru-acts">
        <Button
          look="primary"
          busy={yes.isBusy}
          testId="remember-yes"
          onClick={async () => (await yes.run()) && onSettled?.()}
        >
          {t('teammate.remember.offer.yes')}
        </Button>
        <Button
          disabled={yes.isBusy}
          testId="remember-no"
          onClick={() => {
            // A refusal is kept twice. This one goes by the card's scope and can quiet later
            // offers like it; the answer below closes the offer for this one file and lasts as
            // long as the page.
            rememberNo(scopeKey(card));
            rememberStore.answer(targetId, { kind: 'no' });
            onSettled?.();
          }}
        >
          {t('teammate.remember.offer.no')}
        </Button>
      </div>
      <AnswerFailed failure={yes.failure} />
    </section>
  );
}

/**
 * Asks for the grant, notes the answer, then reloads the rules. It rejects when the grant isn't
 * made, and the file then stays unanswered, so `offerPending` can still be true for it.
 */
async function makeGrant(card: OfferCard, scope: RememberScope, send: RememberableSend): Promise<void> {
  const client = rulesClient();
  if (!client.remember) return;
  // Has to be read before the call below, or the new rule could be counted as an earlier one.
  // Rules without a grant don't count: with only those in the store, `first` is true.
  const first = !rulesStore()
    .get()
    .rules.some(({ grant }) => grant);
  try {
    const rule = await client.remember(rememberInput(card, scope));
    // An empty result becomes an error, so it takes the same way out as a refused call and no
    // answer is noted.
    if (!rule) throw new RulesError('NOT_MADE');
    rememberYes(scopeKey(card));
    // Here this is a team's id, while `card.teamOff` is a yes or no. The offered team comes first,
    // then the card's workspace, then that of the send. It is kept in the answer only when the
    // card says that the team is off.
    const teamOff = card.team?.workspaceId ?? card.workspaceId ?? send.workspaceId;
    rememberStore.answer(card.targetId, {
      kind: 'made',
      ruleId: rule.id,
      first,
      ...(card.teamOff && { teamOff }),
    });
  } catch (error) {
    // Only the code is logged, not the file, folder or person. The error is thrown on, so that the
    // button's action fails too.
    log.warn('[grant] not made', { code: errCode(error) });
    throw error;
  }
  // Stands outside the `try`, so a reload that fails isn't logged as a grant that wasn't made.
  await rulesStore().refresh();
  const { to, what: kind } = scope;
  log.info('[grant] made', { madeFrom: 'card', to, kind, teamOff: card.teamOff ? 1 : 0 });
}
