// Contractors to begin with: Ben has three jobs, with a task in each status, and is late with one of them; Dana's application
// was sent back.
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { typeByFirstBytes } from '#shared/files/first-bytes.ts';
import type { StoredFile } from '#shared/service/partners/stored-files.ts';
import type { StoredFiles } from '../stored-files.ts';
import type { ContractorSamples, KeptTask } from './contractor-records.ts';
import { taskFile } from './read-uploads.ts';
import { SAMPLE_JOBS } from './sample-jobs.ts';

/**
 * Makes the records that a service without contractors begins with. The sample files are copied
 * into the store first, because applications and tasks refer to them by the keys they get there.
 * Each task starts from the defaults of `task`, and the fields spread after it say what is special
 * about it. Dates are counted back from the present, so the samples have the same age whenever
 * they are made.
 */
const DAY_MS = 86_400_000;
const APPS = join(import.meta.dirname, '../../..');
/**
 * These files belong to the desktop app. If they are moved or renamed there, `copyIn` can't read
 * them and no samples are made.
 */
const SHOWCASE = join(APPS, 'desktop/app/public/showcase');

/** Undefined where contractors are kept already. */
export async function contractorSamples(
  folder: string,
  files: StoredFiles,
): Promise<ContractorSamples | undefined> {
  // Asked before anything is copied, so a later start doesn't store the files again. This one list
  // decides for all four: removing only the tasks doesn't bring their samples back.
  if (existsSync(join(folder, 'contractors.json'))) return undefined;
  const own = (owner: string, path: string, name = basename(path)) => copyIn(files, owner, path, name);
  const card = await own('ben', join(import.meta.dirname, 'sample/card-ben.jpg'));
  const blurred = await own('dana', join(import.meta.dirname, 'sample/card-dana-blurred.jpg'));
  const film = await own('ben', join(SHOWCASE, 'heart/beat.mp4'), 'Budget, first cut.mp4');
  const remark = await own('ada', join(SHOWCASE, 'heart/beat.mp4'), 'Where the sound jumps.mp4');
  const title = await own('ada', join(SHOWCASE, 'guide-sheets/poster.webp'), 'How the title could look.webp');
  // Ada owns both files, but they are attached to a comment on Ben's task, where he has to be able
  // to open them.
  for (const { key } of [remark, title]) files.share(key, { id: 'ben' });
  // Tasks hold files in the form that `taskFile` gives. The files have just been kept, so they are
  // expected to be found.
  const fileOf = ({ key }: StoredFile) => taskFile(files.find(key))!;
  // Used for both Ben's application and his contractor record, so that the two agree.
  const profile = {
    contactEmail: 'ben@lumivex.test',
    contactPhone: '+44 7700 900102',
    address: '14 Harbour Walk\nWhitby YO21 1DN',
    occupation: 'Video editor and part-time teacher',
    portfolioUrls: ['https://films.example/ben-okafor', 'https://social.example/@benmakesfilms'],
    payoutInfo: {
      accountName: 'Ben Okafor',
      accountEmail: 'payments@okafor.example',
      accountPhone: '',
      note: '',
    },
  };
  const signed = { agreedToTerms: true, declarationAgreed: true };

  // Ben's contractor record has his person id, by which the routes find it; Dana has none, as she
  // hasn't been accepted. In cents, Ben's figures come to 17,000 USD (8,500 + 4,250 + 4,250) and
  // 12,000 EUR under way, 12,750 USD waiting, and 8,500 USD each approved and paid.
  return {
    applications: [
      {
        id: 'application-ben',
        owner: 'ben',
        status: 'APPROVED',
        reason: null,
        createdAt: ago(64),
        type: 'INDIVIDUAL',
        orgName: '',
        country: 'GB',
        taxId: '00 000 00417',
        idDocumentKey: card.key,
        idDocumentName: card.name,
        signatureName: 'Ben Okafor',
        ...profile,
        ...signed,
      },
      {
        id: 'application-dana',
        owner: 'dana',
        status: 'CHANGES_REQUESTED',
        createdAt: ago(5),
        reason: 'Your card can’t be read: please take the picture once more, flat and in daylight.',
        type: 'INDIVIDUAL',
        orgName: '',
        country: 'CZ',
        jobId: 'job-choirs',
        idDocumentKey: blurred.key,
        idDocumentName: blurred.name,
        signatureName: 'Dana Novak',
        contactEmail: 'dana@lumivex.test',
        contactPhone: '+420 601 000 104',
        address: 'Lipová 8\n602 00 Brno',
        occupation: 'Choir leader, and I design our posters',
        portfolioUrls: ['https://choirs.example/brno', 'https://social.example/@dana.sings'],
        payoutInfo: { accountName: 'Dana Novak', accountEmail: '', accountPhone: '', note: 'By bank transfer' },
        ...signed,
      },
    ],
    contractors: [{ id: 'ben', status: 'ACTIVE', ...profile }],
    jobs: SAMPLE_JOBS,
    tasks: [
      {
        ...task('job-budget', 1, 'PAID', 8_500, 19),
        resultUrls: ['https://films.example/ben-okafor/household-budget'],
        postUrls: ['https://social.example/@benmakesfilms/1041'],
        paymentReference: 'Transfer 2026-118',
      },
      {
        ...task('job-budget', 2, 'APPROVED', 8_500, 16),
        resultUrls: ['https://films.example/ben-okafor/club-money'],
        postUrls: ['https://social.example/@benmakesfilms/1056'],
      },
      {
        ...task('job-budget', 3, 'DONE', 8_500, 12),
        resultUrls: ['https://films.example/ben-okafor/holiday-fund'],
        resultUploads: [fileOf(film)],
        comments: [
          {
            id: 'comment-1',
            by: 'staff',
            createdAt: ago(3.1),
            body: 'Lovely pace! The sound jumps once in the middle, and the title could be larger. Like this:',
            attachments: [fileOf(title), fileOf(remark)],
          },
          {
            id: 'comment-2',
            by: 'contractor',
            createdAt: ago(2.4),
            attachments: [],
            body: 'Both are mended in the new cut.',
          },
        ],
      },
      { ...task('job-budget', 4, 'WORKING', 8_500, 2), resultUrls: [] },
      {
        ...task('job-teachers', 1, 'DONE', 4_250, 17),
        postUrls: ['https://social.example/@benmakesfilms/1063'],
      },
      task('job-teachers', 2, 'WORKING', 4_250, 15),
      task('job-teachers', 3, 'OPEN', 4_250),
      task('job-subtitles', 1, 'OPEN', 6_000, undefined, 'EUR'),
      task('job-subtitles', 2, 'OPEN', 6_000, undefined, 'EUR'),
    ],
  };
}

/**
 * Copied into each task of the job. The keys have to be ids of `SAMPLE_JOBS`; a job that isn't
 * named here gets an empty goal.
 */
const GOALS: Readonly<Record<string, string>> = {
  'job-budget': 'People who have never opened a spreadsheet should want to try it tonight.',
  'job-teachers': '',
  'job-subtitles': 'Please write as people speak, with at most two lines at a time.',
};

/** Ben's. `started` is so many days ago. */
function task(
  jobId: string,
  seq: number,
  status: KeptTask['status'],
  payAmountCents: number,
  started?: number,
  currency = 'USD',
): KeptTask {
  // The id is made of job, person and number, such as `job-budget-ben-1`, so `seq` must not repeat
  // within a job. The days are copied from the job, as they would be when it is handed out, and
  // are null if there is no such job. A task without `started` has no start date, which suits the
  // OPEN ones.
  return {
    id: `${jobId}-ben-${seq}`,
    jobId,
    seq,
    status,
    payAmountCents,
    currency,
    jobCompletionDays: SAMPLE_JOBS.find(({ id }) => id === jobId)?.completionDays ?? null,
    contractorId: 'ben',
    startedAt: started === undefined ? null : ago(started),
    resultUrls: [],
    postUrls: [],
    resultUploads: [],
    comments: [],
    goal: GOALS[jobId] ?? '',
    paymentReference: null,
  };
}

/**
 * Parts of a day count too: 3.1 is three days, two hours and 24 minutes ago. That puts the staff's
 * comment, at 3.1, before Ben's answer, at 2.4.
 */
function ago(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString();
}

async function copyIn(files: StoredFiles, owner: string, path: string, name: string): Promise<StoredFile> {
  const bytes = await readFile(path);
  // The type is told from the content, not from the file's ending. A new sample has to be of a
  // type that `typeByFirstBytes` knows, since the `!` merely quiets the compiler.
  return files.keep({ id: owner }, name, typeByFirstBytes(bytes)!, bytes);
}
