// The window in which people choose files of their Drive. It hands them to the page that has opened it, under the random name
// in its address, and never learns what they are for.
import { DRIVE_PICKER_WORDS } from '#shared/page/reader-words.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { DriveFile } from '#shared/teammate/records/drive-files.ts';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { lonePageWords } from '../lone-page-words.ts';
import { type Meeting, meetPage, nonceIn } from './meet-page.ts';

const API = '/api/v1';
const place = <Piece extends HTMLElement>(id: string) => document.getElementById(id) as Piece;

/**
 * The error carries the status, by which start tells someone who isn't signed in from any other
 * failure.
 */
const ask = teammateAsker(async (method, path) => {
  const answer = await fetch(API + path, { method });
  if (!answer.ok) throw Object.assign(new Error('refused'), { status: answer.status });
  return answer.json();
});

/**
 * English until the reader's words are there. The functions below read both variables when they
 * run, so they get the later values.
 */
let words = DRIVE_PICKER_WORDS;
let language = 'en';
// Has to stand below the constants above: start uses place before its first await.
void start();

async function start(): Promise<void> {
  // Comes first and only once, because reading the name also takes it out of the address.
  const nonce = nonceIn(window);
  // Set before anything is awaited, so the window can be closed while the words and files are
  // still loading.
  place('cancel').onclick = () => window.close();
  ({ words, language } = await lonePageWords(DRIVE_PICKER_WORDS));
  if (!nonce) return say(words.driveNoRequest);
  try {
    // Not awaited here: the meeting goes on while the list loads and the person chooses, and take
    // waits for it.
    const page = meetPage(nonce);
    const { files } = await ask('GET /teammate/drive/files', {});
    list(files);
    place<HTMLFormElement>('choice').onsubmit = (event) => {
      event.preventDefault();
      void take(
        page,
        files.filter(({ id }) => place<HTMLInputElement>(`file-${id}`).checked),
      );
    };
  } catch (error) {
    // Object() lets the status be read whatever was thrown, even null.
    say(Object(error).status === 401 ? words.driveSignIn : words.driveFailed);
  }
}

function list(files: readonly DriveFile[]): void {
  place('files').replaceChildren(
    ...files.map(({ id, name, sizeBytes, modifiedAt }) => {
      const label = document.createElement('label');
      const box = Object.assign(document.createElement('input'), { type: 'checkbox', id: `file-${id}` });
      // Set as text, so a name with markup in it is shown as it is written. Its direction follows
      // its own letters, not the page's language.
      const title = Object.assign(document.createElement('span'), { textContent: name, dir: 'auto' });
      const day = new Date(modifiedAt).toLocaleDateString(language, {
        day: 'numeric',
        month: 'short',
        year: 'numeric',
      });
      const about = Object.assign(document.createElement('small'), {
        textContent: `${formatBytes(sizeBytes, language)} · ${day}`,
      });
      label.append(box, title, about);
      const row = document.createElement('li');
      row.append(label);
      return row;
    }),
  );
  // Changes of the boxes bubble up to the list, so one handler counts them all anew.
  place('files').onchange = () => count(place('files').querySelectorAll(':checked').length);
}

/**
 * With three files chosen the button ends in "(3)". With none it shows the plain word and can't be
 * pressed.
 */
function count(chosen: number): void {
  const button = place<HTMLButtonElement>('take');
  button.disabled = chosen === 0;
  button.textContent = chosen > 0 ? `${words.driveChoose} (${chosen})` : words.driveChoose;
}

async function take(page: Promise<Meeting>, chosen: readonly DriveFile[]): Promise<void> {
  // Keeps the form from being sent again while the files are fetched.
  place<HTMLButtonElement>('take').disabled = true;
  say(words.driveFetching);
  // Waits for every file, failed or not, and keeps their order. If the second of three fails, the
  // first and third are handed over and the second's name goes into skipped, found by its
  // position.
  const fetched = await Promise.allSettled(chosen.map(fetchFile));
  const files = fetched.flatMap((one) => (one.status === 'fulfilled' ? one.value : []));
  const skipped = chosen.filter((_, at) => fetched[at]!.status === 'rejected').map(({ name }) => name);
  if (files.length === 0) {
    // Nothing has gone to the page yet, so the button is enabled again for another try.
    count(chosen.length);
    return say(words.driveNothing);
  }
  // The window may close only once the page has said that it took the files, as the meeting lasts
  // no longer than the window.
  await (await page).give({ files, skipped });
  window.close();
}

async function fetchFile({ id, name, type, modifiedAt }: DriveFile): Promise<File> {
  const answer = await fetch(`${API}/teammate/drive/files/${encodeURIComponent(id)}`);
  // A refused request doesn't reject by itself, and its error text would otherwise be handed on as
  // the file.
  if (!answer.ok) throw new Error(`${answer.status}`);
  return new File([await answer.blob()], name, { type, lastModified: Date.parse(modifiedAt) });
}

function say(words: string): void {
  place('status').textContent = words;
}
