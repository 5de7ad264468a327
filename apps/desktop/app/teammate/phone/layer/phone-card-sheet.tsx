// One card of the phone layer: what is asked, the file that answers it, and one large button.

import { Check, Clock3 } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import { FamilyGlyph } from '../../thread/candidates/kind-glyph.tsx';
import { useArmed } from '../../thread/docks/pieces/use-armed.ts';
import { firstOf } from '../../thread/people/names.ts';
import './phone-card.css';
import { log } from '../native/phone-log.ts';
import { openPhotoLink } from '../pick/opening.ts';
import { fileSources } from '../pick/sources.ts';
import type { PhoneCard, PhoneCards } from './phone-cards.ts';

/**
 * The key ties the sheet to one card: when another card takes its place, React mounts a new sheet,
 * and nothing from the card before, such as a button's state, carries over.
 */
export function PhoneCardSheet({ card, cards }: { card: PhoneCard; cards: PhoneCards }): ReactNode {
  const { t } = useTranslation();
  return (
    <Sheet key={card.id} title={titleOf(card, nameOf(card), t)} onClose={cards.close} testId="phone-card">
      <PhoneCardBody card={card} cards={cards} />
    </Sheet>
  );
}

/**
 * Draws the parts from one card, top to bottom: the words of the ask, the files, a line on how
 * things stand, the buttons. The paragraph with role "status" stays mounted while its text
 * changes, so that a screen reader can announce each change.
 */
export function PhoneCardBody({ card, cards }: { card: PhoneCard; cards: PhoneCards }): ReactNode {
  const name = nameOf(card);
  return (
    <div className="tp-card" data-shows={card.shows}>
      {card.result.ask && (
        <blockquote>
          <bdi>{card.result.ask.text}</bdi>
        </blockquote>
      )}
      <CardFiles card={card} />
      <p className="tp-line" role="status">
        <CardLine card={card} name={name} />
      </p>
      <CardActs card={card} cards={cards} name={name} />
    </div>
  );
}

/** Of whoever has asked. */
const nameOf = ({ result }: PhoneCard): string => firstOf(result.ask?.requester.displayName ?? '');

/**
 * The order counts. States that are over or lack a receiver come first, so a card that still holds
 * files doesn't keep the title for sharing them. After that one file gets 'shareOne', three get
 * 'shareMany' with count 3, and a card without files is titled by who asks, or as failed when
 * there is no name.
 */
function titleOf({ shows, files }: PhoneCard, name: string, t: Translate): string {
  const count = files.length;
  if (shows === 'loading') return t('teammatePhone.card.loading');
  if (shows === 'sent' || shows === 'outbox-sent') return t('teammatePhone.card.sent');
  if (shows === 'gone') return t('teammatePhone.card.gone');
  if (shows === 'outbox-nobody') return t('teammatePhone.card.nobody');
  if (shows === 'outbox-unknown') return t('teammatePhone.card.unknown');
  if (count > 0)
    return t(count === 1 ? 'teammatePhone.card.shareOne' : 'teammatePhone.card.shareMany', { name, count });
  return name ? t('teammatePhone.card.asks', { name }) : t('teammatePhone.card.failed');
}

/**
 * A candidate on the computer wins over files shared on the phone; the two are never listed
 * together. Both are brought to the same row shape first. The small line joins what is known of
 * size, folder and computer, leaving out what is missing; only an undefined size counts as
 * missing, so an empty file's 0 is still formatted.
 */
function CardFiles({ card: { result, files } }: { card: PhoneCard }): ReactNode {
  const { locale } = useTranslation();
  const { candidate, computerName } = result;
  const rows = candidate
    ? [{ name: candidate.name, type: candidate.kind, size: candidate.sizeBytes, folder: candidate.folder }]
    : files.map(({ name, type, size }) => ({ name, type, size, folder: undefined }));
  if (rows.length === 0) return null;
  return (
    <ul className="tp-files">
      {rows.map(({ name, type, size, folder }, at) => (
        <li key={at}>
          <span className="tp-kind">
            <FamilyGlyph family={kindFamily(type, name)} size={22} />
          </span>
          <span>
            <strong>
              <bdi>{name}</bdi>
            </strong>
            <small>
              {[size !== undefined && formatBytes(size, locale), folder, computerName]
                .filter(Boolean)
                .join(' · ')}
            </small>
          </span>
        </li>
      ))}
    </ul>
  );
}

/**
 * The first match wins, from what is happening now, through what is over, to why the card waits
 * for a press. A reason in the result goes before the note on a private file, and that before the
 * general held text; with none of them the line stays empty.
 */
function CardLine({ card, name }: { card: PhoneCard; name: string }): ReactNode {
  const { t } = useTranslation();
  const { shows, held, result } = card;
  if (shows === 'face-id') return t('teammatePhone.card.fingerprint');
  if (shows === 'sending') return t('teammatePhone.card.sending');
  // Must stand before the general 'sent' case below, which would match as well. Compared with
  // false on purpose: an undefined computerOnline isn't taken for a computer that is off.
  if (shows === 'sent' && result.computerOnline === false) {
    return (
      <>
        <Clock3 size={16} aria-hidden="true" />{' '}
        {t('teammatePhone.card.later', { device: result.computerName ?? '' })}
      </>
    );
  }
  if (shows === 'sent' || shows === 'outbox-sent') {
    return (
      <>
        <Check size={16} aria-hidden="true" /> {t('teammatePhone.card.onItsWay', { name })}
      </>
    );
  }
  if (shows === 'gone') return t('teammatePhone.card.goneLine');
  if (shows === 'outbox-nobody') return t('teammatePhone.card.nobodyLine');
  if (shows === 'outbox-unknown') return t('teammatePhone.card.unknownLine');
  if (result.reason) return t(`teammatePhone.reason.${result.reason}`);
  if (result.risk === 'high') return t('teammatePhone.card.private', { name });
  return held && t(`teammatePhone.held.${held}`);
}

/**
 * Which buttons appear follows from shows, the result and the files. Every press goes through
 * cards.pressed, which gets the action and decides whether to run it.
 */
function CardActs({ card, cards, name }: { card: PhoneCard; cards: PhoneCards; name: string }): ReactNode {
  const { t } = useTranslation();
  const { shows, result, files } = card;
  const isBusy = shows === 'face-id' || shows === 'sending';
  const isArmed = useArmed(String(card.id), card.deafUntil === 0);
  // Uses aria-disabled instead of disabled, so an unarmed button looks unavailable to assistive
  // technology but stays focusable and still passes its click to cards.pressed. The `|| undefined`
  // removes the attribute once the button is armed.
  const does = (act: () => unknown) => ({
    'aria-disabled': !isArmed || undefined,
    onClick: () => cards.pressed(act),
  });
  // Nothing waits for this promise, so its failure is caught and logged here. Object(error) makes
  // reading code possible even if null or undefined was thrown.
  const sendFiles = (): void => {
    cards.send(files).catch((error) => log.warn('outbox not sent', { code: Object(error).code }));
  };
  // For files that nobody is waiting for: they are handed to the link flow as sources whose bytes
  // are the File objects themselves, then the card closes.
  const shareByLink = (): void => {
    openPhotoLink(
      fileSources(
        files.map((file) => ({ name: file.name, type: file.type, size: file.size, bytes: async () => file })),
      ),
    );
    cards.close();
  };
  // Shared files lie nowhere else: no other door may lead away from them.
  const canOpen = card.askId && files.length === 0 && ['confirm', 'thread', 'failed', 'gone'].includes(shows);
  // 'face-id' and 'sending' are included so that the button stays in place and shows itself busy
  // instead of vanishing in mid-send. It also settles the look of the open button: outlined beside
  // a send button, primary when alone, as on a 'gone' card.
  const canSend = result.candidate && ['confirm', 'failed', 'face-id', 'sending'].includes(shows);
  return (
    <div className="tp-acts">
      {canSend && (
        <Button look="primary" busy={isBusy} testId="phone-card-send" {...does(cards.onSend)}>
          {result.step === 'failed' ? t('teammatePhone.card.again') : t('teammatePhone.card.send', { name })}
        </Button>
      )}
      {files.length > 0 && result.ask && (shows === 'outbox' || isBusy) && (
        <Button look="primary" busy={isBusy} testId="phone-card-send" {...does(sendFiles)}>
          {t('teammatePhone.card.send', { name })}
        </Button>
      )}
      {shows === 'outbox-nobody' && (
        <Button look="primary" testId="phone-card-link" {...does(shareByLink)}>
          {t('teammatePhone.card.link')}
        </Button>
      )}
      {shows === 'outbox-unknown' && (
        <Button look="primary" testId="phone-card-look" {...does(cards.lookWhoWaits)}>
          {t('teammatePhone.card.lookAgain')}
        </Button>
      )}
      {canOpen && (
        <Button look={canSend ? 'outline' : 'primary'} testId="phone-card-open" {...does(cards.openThread)}>
          {t('teammatePhone.card.open')}
        </Button>
      )}
    </div>
  );
}
