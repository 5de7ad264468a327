// What the phone does with its person: the fingerprint, sharing, showing a file, files at hand; and what stands on its lock
// and home screen, which the bar beside the phone tells.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import type { PhoneFile } from '../../../teammate/phone/native/capabilities.ts';
import { pictureOf } from '../library/bytes.ts';
import { sampleLibrary } from '../library/items.ts';
import { element, showSheet } from '../screen/system-sheet.ts';
import { readSwitches } from '../switches.ts';
import type { Answers } from './answers.ts';
import { takeOutbox } from './outbox.ts';
import { refuse } from './refusal.ts';

/**
 * Answers the calls that involve the person directly: confirming by fingerprint, sharing,
 * previewing, picking recent files, taking what was shared. Where a person would decide, a sheet
 * asks, and cancelling becomes a refusal that the app receives as an error. Which files are at
 * hand depends on the kind asked for, photos from the sample library or one short text. Calls with
 * nothing to show here give fixed answers, so the app can go on.
 */
type Names =
  | 'biometric.confirm'
  | `liveActivity.${string}`
  | 'widget.update'
  | 'people.remember'
  | `files.${string}`
  | 'outbox.take'
  | `shelf.${string}`
  | 'share.sheet'
  | 'haptics.impact'
  | 'moment.play'
  | 'audio.allowed'
  | 'openExternal';

export function personAnswers(): Answers<Names> {
  const nothing = async () => null;
  return {
    async 'biometric.confirm'() {
      // A refusing sensor denies before any sheet appears. This differs from the person's own
      // cancelling, which gives cancelled.
      if (readSwitches().biometrics === 'refuses') refuse('denied');
      const answer = await showSheet({
        title: 'Tiravel',
        text: 'Touch the sensor to send this file.',
        choices: ['Touch', 'Cancel'],
      });
      if (answer === 'Cancel') refuse('cancelled');
      return { ok: true, method: 'fingerprint' };
    },
    'liveActivity.start': async () => ({ ok: true, pushToken: 'live-activity', environment: 'sandbox' }),
    'liveActivity.update': nothing,
    'liveActivity.end': nothing,
    'widget.update': nothing,
    'people.remember': nothing,
    'files.pickRecent': async ({ kind, max }) => ({ files: (await filesAtHand(kind)).slice(0, max) }),
    // The sheet isn't awaited: the app gets its answer at once, while the preview stays open until
    // it is closed.
    async 'files.preview'(file) {
      void showSheet({ title: file.name, body: preview(file), choices: ['Close'], full: true });
      return null;
    },
    'outbox.take': async () => ({ items: takeOutbox() }),
    'shelf.grant': nothing,
    'shelf.counts': async () => ({ days: {} }),
    async 'share.sheet'({ url, text }) {
      const choices = ['Copy the link', 'Messages', 'Cancel'];
      // A missing text or link is left out, so that no empty line remains between them.
      const answer = await showSheet({ title: 'Share', text: [text, url].filter(Boolean).join('\n'), choices });
      if (answer === 'Cancel') refuse('cancelled');
      // Copying is finished before the share counts as completed, and a failed copy fails the
      // call. Messages sends nothing and is simply completed.
      if (answer === 'Copy the link') await navigator.clipboard.writeText(url);
      return { completed: true };
    },
    'haptics.impact': async ({ style }) => void navigator.vibrate?.(style === 'success' ? [12, 60, 12] : 12),
    'moment.play': async () => ({ ok: true }),
    'audio.allowed': async () => ({ allowed: true }),
    openExternal: async ({ url }) => void window.open(url, '_blank', 'noopener'),
  };
}

/**
 * Photos are the first eight in the library's order, so asking for more than eight still gives at
 * most eight. Any other kind gets the single text file.
 */
async function filesAtHand(kind: string): Promise<PhoneFile[]> {
  if (kind === 'photo') {
    const newest = sampleLibrary()
      .filter((item) => item.kind === 'photo')
      .slice(0, 8);
    const file = async (item: (typeof newest)[number]) => ({
      name: item.name,
      mime: 'image/jpeg',
      dataBase64: await pictureOf(item, 1600),
    });
    return Promise.all(newest.map(file));
  }
  const text = new TextEncoder().encode('Quay Street 12\nRent 1,150 EUR a month\n');
  return [{ name: 'Lease notes.txt', mime: 'text/plain', dataBase64: bytesToB64(text) }];
}

/**
 * Chooses the element by the beginning of the MIME type. The file travels inside a data address,
 * so there is no object URL to release afterwards.
 */
function preview({ name, mime, dataBase64 }: PhoneFile): HTMLElement {
  const src = `data:${mime};base64,${dataBase64}`;
  if (mime.startsWith('image/')) return element('img', { src, alt: name });
  if (mime.startsWith('video/')) return element('video', { src, controls: true });
  if (mime.startsWith('text/')) {
    return element('p', { textContent: new TextDecoder().decode(b64ToBytes(dataBase64) ?? undefined) });
  }
  // Four base64 characters carry three bytes: 4096 characters are 3072 bytes, shown as 3 KB.
  return element('p', { textContent: `${mime}, ${Math.round((dataBase64.length * 3) / 4 / 1024)} KB` });
}
