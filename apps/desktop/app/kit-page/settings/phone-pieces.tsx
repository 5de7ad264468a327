// What a phone shows over and above the teammate's threads.
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { PhoneCardBody } from '../../teammate/phone/layer/phone-card-sheet.tsx';
import type { PhoneCard } from '../../teammate/phone/layer/phone-cards.ts';
import { phoneCards } from '../../teammate/phone/layer/phone-cards.ts';
import { PhoneRecent2 } from '../../teammate/phone/recent/phone-recent.tsx';
import { kindOf } from '../../teammate/phone/recent/recent-files.ts';
import { PreviewProvider } from '../../teammate/thread/previews/use-received-preview.tsx';
import { candidate, receivedAsk, receivedFile } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { KitRow } from '../kit-row.tsx';

/**
 * Its id goes into each card as `askId`, so all the cards belong to this one ask, even those whose
 * own `result` is left out.
 */
const ASK = receivedAsk('lease', 'Can you send me the signed lease?');
const FILE = candidate('a', 'Lease Harbour Street 7, signed 2024.pdf');
/**
 * Several cards hold this very object, while the private and the later one spread it and add their
 * own fields. Changing it in place would change all the cards that share it.
 */
const result = { ask: ASK, candidate: FILE };
/**
 * Each holds the single byte `x`. Only the name and the type are those of a photo, so there is no
 * picture to decode.
 */
const files = ['IMG_4200.jpg', 'IMG_4199.jpg'].map((name) => new File(['x'], name, { type: 'image/jpeg' }));

/**
 * An entry names only what differs from the resting card in `PhonePieces`, which fills in the
 * rest. The key is both the React key and the end of the row's name, so no two may be alike.
 */
const CARDS: Record<string, Partial<PhoneCard>> = {
  'A file that waits for a press': { shows: 'confirm', result },
  'A private one, after the fingerprint was refused': {
    shows: 'confirm',
    result: { ...result, risk: 'high', reason: 'biometric-refused' },
  },
  'One that is being sent': { shows: 'sending', result },
  'One that goes later': {
    shows: 'sent',
    result: { ...result, computerOnline: false, computerName: 'Ada’s computer' },
  },
  'Something that the thread decides': { shows: 'thread', held: 'set', result: { ask: ASK } },
  'Files from other apps': { shows: 'outbox', files, result: { ask: ASK } },
  'The same without a line': { shows: 'outbox-unknown', files },
};

export function PhonePieces(): ReactNode {
  const { t } = useTranslation();
  const host = useMemo(() => scriptedHost(), []);
  // Kept for as long as the host stays the same, so a new render doesn't hand the cards a new
  // object. The `api` answers any call with an empty object and `openAsk` does nothing, so a press
  // stays on this page.
  const cards = useMemo(() => phoneCards({ host, api: async () => ({}), openAsk() {} }), [host]);
  // The name serves as the delivery's id, the ask's id and the file's id at once, so the names
  // have to differ. Only the name that ends in `.zip` sets a type of its own.
  const recent = ['Offer letter.txt', 'Budget.csv', 'Pictures.zip'].map((name) => ({
    deliveryId: name,
    askId: name,
    name,
    kind: kindOf(name, ''),
    url: null,
    fromId: 'ben',
    fromName: 'Ben Okafor',
    at: 0,
    file: receivedFile(name, name, name.endsWith('.zip') ? { type: 'application/zip' } : {}),
  }));
  // The card's own fields are spread last and win over the defaults. “Something that the thread
  // decides” thus ends with `shows: 'thread'` and `held: 'set'`, but keeps `files: []` and `p:
  // null`.
  return (
    <>
      {Object.entries(CARDS).map(([name, card]) => (
        <KitRow key={name} name={`On a phone: ${name}`}>
          <PhoneCardBody
            card={{
              id: 1,
              shows: 'loading',
              askId: ASK.id,
              result: {},
              held: null,
              files: [],
              p: null,
              deafUntil: 0,
              ...card,
            }}
            cards={cards}
          />
        </KitRow>
      ))}
      <KitRow name="On a phone: files that came lately">
        <PreviewProvider hostKey={host}>
          <PhoneRecent2
            {...{ files: recent, t, host }}
            onOpenThread={() => {}}
            onSave={async () => {}}
            say={() => {}}
          />
        </PreviewProvider>
      </KitRow>
    </>
  );
}
