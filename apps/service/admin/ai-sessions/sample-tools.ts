// What the model has looked up while it made a sample page: in the workspace, and among pictures.
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { World } from '../../serving/area.ts';
import type { Run } from '../generation/all-runs.ts';
import { chancesOf } from '../history/chance-of.ts';
import type { StepAt } from './session-steps.ts';

/**
 * Two fixed lookups, the same for any run except for the folder's title. They start 20 and 60
 * after the given moment, and mediaSearches begins at 100, so with the same start the steps of
 * both stay in order.
 */
export function toolCalls(title: string, at: number): StepAt[] {
  return [
    {
      at: at + 20,
      type: 'tool-call',
      status: 'ok',
      durationMs: 14,
      input: { tool: 'list_pages', round: 1, args: { folder: title } },
      output: { result: { pages: ['index.html', 'Notes/index.html'], more: false } },
    },
    {
      at: at + 60,
      type: 'tool-call',
      status: 'ok',
      durationMs: 31,
      input: { tool: 'read_page', round: 2, args: { page: 'Notes/index.html' } },
      output: { result: 'Thursday, 4 pm. The room is still open.\nWhoever comes late takes the side door.' },
    },
  ];
}

/** Whoever belongs to the sample studio gets its pictures, too. */
export function mediaSearches({ workspaces = [] }: World, run: Run, title: string, at: number): StepAt[] {
  const studio = workspaces.find(({ id }) => id === 'ws-harbour');
  // Without the studio, or without a role in it, the lookup gives undefined and the run gets the
  // two general searches only.
  const isOwn = studio?.roles[run.person?.id ?? ''] !== undefined;
  // Called only where isOwn holds, and then the studio is there. Otherwise the address would begin
  // with “undefined”.
  const own = (name: string) => mediaRawUrl(`${studio?.slug}/Spring fair/media/${name}`);
  // The results differ in shape on purpose of display: a thumbnail or a full address, with or
  // without a title, and one search that found nothing. Whoever shows them has to cope with each
  // of these.
  const found = [
    {
      query: `people who look at a ${title.toLowerCase()} together`,
      output: { source: 'vendor', ...pictureOf(run) },
    },
    { query: 'a bridge that nobody has photographed', output: {} },
    ...(isOwn
      ? [
          {
            query: 'our quay in the morning',
            output: { source: 'workspace', url: own('quay.svg'), title: 'The quay' },
          },
          {
            query: 'a market stall',
            output: { source: 'workspace', thumbnailUrl: own('stall.svg'), title: 'A stall' },
          },
          { query: 'the old poster', output: { source: 'workspace', url: own('poster-2019.png') } },
        ]
      : []),
  ];
  // The index keeps the moments apart and in order. The third search, for example, starts at 102
  // and takes 120 + 2 * 35 = 190 ms.
  return found.map(({ query, output }, index) => ({
    at: at + 100 + index,
    type: 'media-search',
    status: 'ok',
    durationMs: 120 + index * 35,
    input: { query },
    output,
  }));
}

/** They lie beside the app: nothing is asked of other hosts. */
const VENDOR_PICTURES = [
  { title: 'Two people at a table', thumbnailUrl: '/showcase/guide-together/poster.webp' },
  { title: 'Slides on a screen', thumbnailUrl: '/showcase/guide-slides/poster.webp' },
  { title: 'A sheet with figures', thumbnailUrl: '/showcase/guide-sheets/poster.webp' },
  { title: 'A heart, drawn', thumbnailUrl: '/showcase/heart/beat.jpg' },
];

/**
 * The chance is drawn from the run's id. A draw from 0 up to, but not including, 1 is stretched
 * over the four pictures: 0.6 gives 2.4, rounded down to 2, the sheet with figures.
 */
function pictureOf({ id }: Run): object {
  return VENDOR_PICTURES[Math.floor(chancesOf('picture', id)() * VENDOR_PICTURES.length)]!;
}
