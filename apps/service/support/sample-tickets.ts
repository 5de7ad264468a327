// What Ada has written to support before: a ticket in every status, one with a film and one with a PDF.
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { typeByFirstBytes } from '#shared/files/first-bytes.ts';
import { ticketFileKind } from '#shared/service/support.ts';
import { type KeptTicket, message, ticketFilesIn } from './kept-tickets.ts';
import { type KeptFile, keepFile } from './sent-file.ts';

/**
 * Prepares the tickets that a fresh service begins with. The film and the paper are first copied
 * into the folder of ticket files, since a message can name a file only by the name it got there.
 * Then ticket() gives each its frame and said() its messages, with times reckoned back from now.
 * The result is meant for KeptTickets, which takes it when it finds no list of its own.
 */
const DAY_MS = 86_400_000;
/**
 * Two folders up from here is the folder of all apps, where both files are taken from.
 */
const APPS = join(import.meta.dirname, '../..');
const FILM = join(APPS, 'desktop/app/public/showcase/heart/beat.mp4');
const PAPER = join(APPS, 'service/workspaces/sample/ada/Papers/House rules of the quay.pdf');

/** Nothing where tickets are kept already. */
export async function sampleTickets(folder: string): Promise<KeptTicket[]> {
  // Each copy gets a new random name, so without this every start would leave two more files that
  // no ticket names.
  if (existsSync(join(folder, 'support', 'tickets.json'))) return [];
  const files = ticketFilesIn(folder);
  const [film, paper] = await Promise.all([copyIn(files, FILM), copyIn(files, PAPER)]);
  return [
    {
      ...ticket('T-0A51C7D2E4', 'open', 'writing', 'Page numbers begin at 2', 0.1),
      messages: [
        said('person', 0.1, 'My report has a cover without a number, and the first page after it should be 1.'),
      ],
    },
    {
      ...ticket('T-3B98F0641C', 'waiting', 'files', 'Two folders with the same name', 2),
      messages: [
        said('person', 2.2, 'Since yesterday there are two folders “Spring fair”. Which one is the right one?'),
        said(
          'support',
          2,
          'The one with the star is yours, the other one was shared with you. Shall we rename it?',
        ),
      ],
    },
    {
      ...ticket('T-6D2E7715AF', 'resolved', 'vyr', 'The film jumps at its end', 9),
      messages: [
        said('person', 10, 'Here is what I see when the film begins again.', film),
        said('support', 9.5, 'Choose “Loop” in the film’s menu, then it goes on without a jump.'),
        said('person', 9, 'That was it, thank you!'),
      ],
    },
    {
      ...ticket('T-91C4B83D06', 'closed', 'publishing', 'Our house rules as a page', 40),
      messages: [
        said('person', 41, 'Can this paper become a page that everybody at the quay can read?', paper),
        said('support', 40, 'Yes: drop it into a new page, and publish that.'),
      ],
    },
  ];
}

function ticket(
  publicId: string,
  status: KeptTicket['status'],
  category: string,
  subject: string,
  days: number,
): Omit<KeptTicket, 'messages'> {
  // One time serves for both dates, and it is that of the last message. The open ticket is 0.1
  // days old, which is 2.4 hours: past the one hour in which KeptTickets answers by itself, so it
  // stays unanswered.
  const at = daysAgo(days);
  return {
    publicId,
    status,
    category,
    subject,
    owner: 'ada',
    createdAt: at,
    updatedAt: at,
    about: null,
    files: [],
  };
}

const said = (from: 'person' | 'support', days: number, text: string, file?: KeptFile) =>
  message(from, text, file ? [file] : [], daysAgo(days));

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

async function copyIn(folder: string, path: string): Promise<KeptFile> {
  const bytes = await readFile(path);
  // The kind is found as for a file that somebody sends. Both exclamation marks rest on these two
  // files being of a known type, so a replacement must be, too.
  const type = typeByFirstBytes(bytes)!;
  return keepFile(folder, { type, kind: ticketFileKind(type)!, bytes });
}
