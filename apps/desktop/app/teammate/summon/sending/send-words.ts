// What has become of a send, and why something didn't go, in words.
import type { PlaceStatus } from '#shared/teammate/records/own-folders.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { ProgressView } from './flow/send-progress.ts';
import type { SendFlow } from './flow/use-send-flow.ts';

/** Whom it goes to, and how far it is. */
export function progressWords(progress: ProgressView | null, t: Translate, locale: string): string | null {
  if (!progress || progress.n === 0) return null;
  const { to, n, sent, failed, stopped, going, why, missed } = progress;
  const figure = (value: number) => value.toLocaleString(locale);
  const said = (): string => {
    if (going > 0) {
      return n === 1
        ? t('teammate.all.progress.going_one')
        : t('teammate.all.progress.going', { done: figure(sent), n: figure(n) });
    }
    if (stopped === n) return t('teammate.all.progress.undone');
    const lost = missed.length > 0 && t('teammate.all.progress.missed', { names: wordList(missed, locale) });
    if (failed === 0) {
      const all = t(n === 1 ? 'teammate.all.progress.all_one' : 'teammate.all.progress.all', {
        n: figure(sent),
      });
      return lost ? `${sentence(all)} ${lost}` : all;
    }
    const some = t(n === 1 ? 'teammate.all.progress.some_one' : 'teammate.all.progress.some', {
      sent: figure(sent),
      n: figure(n),
      failed: figure(failed),
    });
    return [some, lost, whyWords(t, why, to)].filter(Boolean).join(' ');
  };
  return t('teammate.all.progress.to', { name: to, said: said() });
}

export function whyWords(t: Translate, reason: string | undefined, name: string): string | null {
  const key = reason !== undefined && Object.hasOwn(WHY, reason) ? WHY[reason] : undefined;
  return key ? t(key, { name }) : null;
}

const WHY: Readonly<Record<string, string>> = {
  'too-big-for-receiver': 'teammate.all.progress.why.noRoom',
  'rate-limited': 'teammate.all.progress.why.rateLimited',
  gone: 'teammate.all.progress.why.gone',
  'drive-away': 'teammate.all.progress.why.driveAway',
  FILE_GONE: 'teammate.all.progress.why.gone',
  UNKNOWN_REF: 'teammate.all.progress.why.gone',
  locked: 'teammate.w3.sources.error.locked',
  'not-accepting': 'teammate.all.progress.why.notAccepting',
  'no-devices': 'teammate.all.progress.why.noDevices',
};

/** The line below the list. */
export function lineWords(
  { line, sends }: Pick<SendFlow, 'line' | 'sends'>,
  t: Translate,
  locale: string,
): string | null {
  const far = progressWords(sends.progress, t, locale);
  if (far || !line) return far;
  const n = (line.n ?? 0).toLocaleString(locale);
  switch (line.kind) {
    case 'copied':
      return t('teammate.w3.send.copied', { what: n });
    case 'no-app':
      return t('teammate.w3.send.noApp');
    case 'too-many':
      return t('teammate.all.tooManyForApp', { n });
    case 'failed':
      return t('teammate.w3.send.failed');
  }
}

/** How far a set is on its way into a folder. */
export function placeWords(
  t: Translate,
  locale: string,
  status: PlaceStatus,
  sizeOf: (bytes: number) => string,
): string {
  const { stage, done, total, left = total - done, failed = 0, renamed = 0, undone = 0, keptHere = 0 } = status;
  const isMove = status.op === 'move';
  const figure = (value: number) => value.toLocaleString(locale);
  const told = { folder: status.folder || '…', done: figure(done), n: figure(total) };
  const say = (move: string, copy: string, more = {}) =>
    t(`teammate.all.place.${isMove ? move : copy}`, { ...told, ...more });
  switch (stage) {
    case 'refused':
      return t('teammate.all.place.noRoom', {
        folder: told.folder,
        free: sizeOf(status.freeBytes ?? 0),
        need: sizeOf(status.needBytes ?? 0),
      });
    case 'checking':
    case 'running':
      return say('moving', 'copying');
    case 'undoing':
      return t('teammate.all.place.undoing');
    case 'full':
      return say('moveFull', 'copyFull', { left: figure(Math.max(0, left)) });
    case 'cut':
      return say('moveCut', 'copyCut');
    case 'undone': {
      const back = say('putBack', 'inTrash', { n: figure(undone) });
      return keptHere > 0
        ? `${sentence(back)} ${t('teammate.all.place.keptHere', { n: figure(keptHere) })}`
        : back;
    }
    case 'stopped':
      if (left > 0) return say('moveStopped', 'copyStopped');
  }
  const over =
    failed > 0
      ? say('moveSome', 'copySome', { failed: figure(failed) })
      : say('moveDone', 'copyDone', { n: figure(done) });
  return renamed > 0 ? `${sentence(over)} ${t('teammate.all.place.apart', { n: figure(renamed) })}` : over;
}

/** With a full stop, so that another one can follow. */
export const sentence = (words: string) => (/[.!?…。]$/.test(words) ? words : `${words}.`);

const LINK_FAILURES: Readonly<Record<string, string>> = {
  TOO_BIG: 'tooBig',
  InvalidInput: 'tooBig',
  HTTP_413: 'tooBig',
  RateLimited: 'limit',
  OverLimit: 'limit',
  HTTP_429: 'limit',
  FILE_CHANGED: 'changed',
  TOO_MANY: 'tooMany',
  NEEDS_CONFIRM: 'private',
  BAD_LINK: 'server',
  Unavailable: 'server',
  OFFLINE: 'offline',
  NOT_SIGNED_IN: 'signedOut',
  Unauthorized: 'signedOut',
  HTTP_401: 'signedOut',
};

/** The text for a link that couldn't be made. */
export function linkFailureWord(code?: string | null): string {
  const known = code && Object.hasOwn(LINK_FAILURES, code) ? LINK_FAILURES[code] : undefined;
  const why = known ?? (/^HTTP_5\d\d$/.test(code ?? '') ? 'server' : undefined);
  return `teammate.w3.send.link.failed${why ? `.${why}` : ''}`;
}
