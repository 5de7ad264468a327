// What the program has learnt, in the words of its own history. Whoever adds something that people will notice, adds it here.
import type { DatedEntry } from './dated-entries.ts';

/**
 * The date comes from `DatedEntry` and decides under which heading the entry stands.
 */
export interface Update extends DatedEntry {
  /**
   * Also the React key within its day, so two entries of the same date need different titles.
   */
  title: string;
  /**
   * Shown as plain text in one paragraph; Markdown or tags would appear as they are typed.
   */
  text: string;
}

/**
 * A date has to look like "2026-12-28" or "2026-12", since `orderedDays` leaves out what has
 * another shape. Entries of one day keep the order they have here: the five of 2026-12-28 stand
 * under one heading, with "Shown around once" on top. The days themselves are sorted by date, so
 * an entry placed among those of another day still lands under its own.
 */
export const UPDATES: readonly Update[] = [
  {
    date: '2026-12-28',
    title: 'Shown around once',
    text: 'Newcomers are shown the way once. Tips and news come when you rest, and each shows in a small scene what it is about.',
  },
  {
    date: '2026-12-28',
    title: 'Help from people',
    text: 'On a service, write to support with pictures and files, and read the answer where you have asked.',
  },
  {
    date: '2026-12-28',
    title: 'A feed of public pages',
    text: 'What people publish for everybody can be searched, liked, and copied to go on from.',
  },
  {
    date: '2026-12-28',
    title: 'Photos by a link',
    text: 'Hand out photos and films to anybody who has the address. They are encrypted before they leave, so the service can open none of them.',
  },
  {
    date: '2026-12-28',
    title: 'Keys land where they should in sheets',
    text: 'After you draw over cells, you go on typing at once, also in a formula.',
  },
  {
    date: '2026-12-27',
    title: 'Private sharing',
    text: 'Pages of your computer are sealed for the devices of the people you choose, and come back with changes and comments, over a service that can’t read them.',
  },
  {
    date: '2026-12-27',
    title: 'A studio for explainers',
    text: 'An explainer has its film on a stage, its scenes in a strip, and its words beside them.',
  },
  {
    date: '2026-12-27',
    title: 'Booking cards',
    text: 'A card in a page shows free times, and visitors book one by name.',
  },
  {
    date: '2026-12-26',
    title: 'Formulas with help',
    text: 'Suggestions come as you type, ranges are outlined, and you see the result beforehand.',
  },
  {
    date: '2026-12-26',
    title: 'Everything opens',
    text: 'Files that are no pages open in the app, too: tables, pictures, texts, PDFs, sounds and films.',
  },
  {
    date: '2026-12-26',
    title: 'An outline beside every document',
    text: 'Tabs and headings stand beside the page. Ctrl+F finds and replaces, and ? lists the shortcuts.',
  },
];
