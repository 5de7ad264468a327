// Answers of the last three weeks, counted back from now: of sixty people to a sign-up form, of visitors to an
// open day, and of a class to two quizzes.
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import { classFiles } from './class-quizzes.ts';
import { rowLines } from './sample-rows.ts';

const DAY = 24 * 60 * 60 * 1000;

/** How many signed up on each day; the last one is today. */
const SIGN_UPS = [7, 5, 4, 2, 1, 3, 2, 4, 2, 1, 0, 1, 3, 5, 4, 2, 1, 3, 4, 4, 2];
const FIRST_NAMES =
  'Ben Chiara Mika Amara Jonas Leila Tomasz Ingrid Mateo Freya Samir Noor Elias Hanna Pavel Rosa Kofi Maren Luca Yuki'.split(
    ' ',
  );
const LAST_NAMES = 'Okafor Rossi Lindqvist Haddad Brandt Nowak Solberg Vega Tanaka Moreau Ferreira'.split(' ');
const READ = [
  'All of it',
  'To the storm',
  'To the storm',
  'Not a page yet',
  'All of it',
  'Not a page yet',
  'To the storm',
];
const BRINGS = [['Cake'], [], ['A lamp', 'Another book'], ['Cake', 'A lamp'], ['Another book'], []];
const QUESTIONS = [
  'Why does he never light the second lamp?',
  'Is it very sad?',
  'Who writes the last page of the ledger?',
  'Can I bring my mother? She has read it twice.',
  'Is there a lift to the net loft?',
];

const LIKED = [...'YYFYYYNYFYYYYFYYYNYFY'].map(
  (letter) => ({ Y: 'Very much', F: 'It was fine', N: 'Not really' })[letter],
);
const WISHES = ['Longer opening hours', 'More for small children', 'The same again, please', 'A place to sit'];

/** Answers the folder that they are written to; it has a folder for each workspace. */
export async function writeSamples(folder: string, now = Date.now()): Promise<string> {
  await rm(folder, { recursive: true, force: true });
  const files = {
    'ada/.lumivex/data/lds_bookevening.jsonl': rowLines(signUps(now)),
    'harbour/.lumivex/data/lds_opendayquay.jsonl': rowLines(feedback(now)),
    ...classFiles(now),
  };
  for (const [name, text] of Object.entries(files)) {
    const path = join(folder, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, text);
  }
  return folder;
}

/** Two days after the open day hardly anybody writes any more. */
function feedback(now: number): DatasetRow[] {
  return LIKED.map((liked, n) => {
    const wish = n % 3 === 0 ? WISHES[(n / 3) % WISHES.length] : '';
    const data = {
      schemaContract: GENERIC_ENTRY_CONTRACT,
      entryId: `visitor-${n + 1}`,
      revision: 1,
      responses: { liked, wish },
    };
    const at = now - (LIKED.length - n) ** 1.4 * 50 * 60_000;
    return { id: `r_opendayquay${String(n).padStart(4, '0')}`, at: Math.round(at), data };
  });
}

function signUps(now: number): DatasetRow[] {
  const days = SIGN_UPS.flatMap((count, day) =>
    Array.from({ length: count }, (_, at) => {
      const ago = SIGN_UPS.length - 1 - day;
      return now - ago * DAY - (count - at) * 47 * 60_000;
    }),
  );
  return days.map((at, n) => {
    const first = FIRST_NAMES[n % FIRST_NAMES.length]!;
    const last = LAST_NAMES[(n * 3) % LAST_NAMES.length]!;
    const responses = {
      your_name: `${first} ${last}`,
      mail: `${first}.${last}@example.com`.toLowerCase(),
      how_far: READ[n % READ.length],
      you_bring: BRINGS[n % BRINGS.length],
      question: n % 4 === 1 ? QUESTIONS[(n >> 2) % QUESTIONS.length] : '',
    };
    const data = { schemaContract: GENERIC_ENTRY_CONTRACT, entryId: `sample-${n + 1}`, revision: 1, responses };
    return { id: `r_bookevening${String(n).padStart(5, '0')}`, at, data };
  });
}
