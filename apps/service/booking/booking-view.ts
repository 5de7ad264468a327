// The page that lists a dataset's bookings. It is written anew whenever somebody asks for it, and is there for those who may see
// who has booked.
import { DATA_FOLDER } from '#shared/files/drive-path.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { DashboardAction } from '#shared/frame/frame-channels.ts';
import type { BookingViewWords } from '#shared/service/booking.ts';
import { clockTime } from '#shared/service/booking-hours.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { POST_SCRIPT } from '../../desktop/main/served-pages/preview-relays.ts';
import type { PageRooms } from '../rooms/page-rooms.ts';
import { readsAnswers } from '../sharing/seen-answers.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { type Booking, bookingsOf } from './bookings.ts';

/** Answers the page's id. */
export async function writeBookingView(
  workspace: Workspace,
  booking: Booking,
  rooms: PageRooms,
  told: Record<string, unknown>,
): Promise<string> {
  const { store } = workspace;
  const rel = viewPlaceOf(booking);
  // The service's own page, whoever asks for it.
  const write = () => store.write(rel, viewOf(booking, wordsIn(told)));
  await rooms.savedBy(workspace, rel, () => seeingAll(write));
  return pageIdOf(store.keyOf(rel));
}

/** Whether a file in a folder for data is the page of a booking that this person may look into. */
export function isOpenView(person: string, workspace: Workspace, rel: string): boolean {
  return bookingsOf(workspace).datasets.some(
    (booking) => viewPlaceOf(booking) === rel && readsAnswers(person, workspace, booking),
  );
}

/** No other booking ever has this place, so that nobody finds there, or in its versions, what was another one's. */
function viewPlaceOf({ name, publicId, folder = '' }: Booking): string {
  const short = fileNameFrom([...name].slice(0, NAMED_LETTERS).join('')) || 'Bookings';
  const place = isInTrash(folder) ? '' : folder;
  return [place, DATA_FOLDER, `${short} ${publicId}.html`].filter(Boolean).join('/');
}

const NAMED_LETTERS = 40;

const ENGLISH: BookingViewWords = {
  lang: 'en',
  isRtl: false,
  day: 'Day',
  time: 'Time',
  what: 'What',
  who: 'Who',
  none: 'Nobody has booked yet.',
  build: 'Build from this data',
};
const LONGEST_WORDS = 200;

/** Older apps send none. */
function wordsIn(told: Record<string, unknown>): BookingViewWords {
  const known = Object.entries(ENGLISH).map(([name, english]) => {
    const own = Object.hasOwn(told, name) ? told[name] : null;
    const isFit = typeof own === typeof english && String(own).length <= LONGEST_WORDS;
    return [name, isFit ? own : english];
  });
  return Object.fromEntries(known);
}

function viewOf({ id, name, taken }: Booking, words: BookingViewWords): string {
  const rows = taken
    .toSorted((a, b) => a.date.localeCompare(b.date) || a.start - b.start)
    .map((one) => [one.date, `${clockTime(one.start)}–${clockTime(one.end)}`, one.service, one.name]);
  const cells = (tag: string, texts: string[]) =>
    `<tr>${texts.map((text) => `<${tag}>${escapeHtml(text)}</${tag}>`).join('')}</tr>`;
  const table = `<table><thead>${cells('th', [words.day, words.time, words.what, words.who])}</thead>
<tbody>${rows.map((row) => cells('td', row)).join('\n')}</tbody></table>`;
  return `<!doctype html>
<html lang="${escapeHtml(words.lang)}" dir="${words.isRtl ? 'rtl' : 'ltr'}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="veska-rune-data-view" content="">
<title>${escapeHtml(name)}</title>
<style>
body { max-width: 52rem; margin: 3rem auto; padding: 0 1.5rem; color: #1f2a2e; background: #fff; font: 400 1rem/1.5 Inter, "Liberation Sans", sans-serif; }
h1 { font-size: 1.75rem; letter-spacing: -0.01em; }
table { width: 100%; border-collapse: collapse; font-variant-numeric: tabular-nums; }
th, td { padding: 0.6rem 0.75rem; border-bottom: 1px solid #1f2a2e26; text-align: start; overflow-wrap: anywhere; }
button { padding: 0.5rem 1rem; border: 1px solid #1f2a2e40; border-radius: 0.5rem; background: #fff; color: inherit; font: inherit; cursor: pointer; }
th { color: #5b686c; font-size: 0.875rem; font-weight: 600; }
</style>
</head>
<body>
<h1>${escapeHtml(name)}</h1>
${rows.length > 0 ? `${table}\n${buildButton(id, rows, words.build)}` : `<p>${escapeHtml(words.none)}</p>`}
</body>
</html>
`;
}

/** The app hears it, and asks what to build. */
function buildButton(publicId: string, rows: string[][], label: string): string {
  const summary = rows.map((row) => row.join(', ')).join('\n');
  const message: DashboardAction = {
    __veskaruneDashboard: true,
    action: 'build-from-data',
    publicId,
    summary,
  };
  const told = JSON.stringify(message).replaceAll('<', '\\u003c');
  return `<p><button type="button" id="build">${escapeHtml(label)}</button></p>
<script>(function () {
${POST_SCRIPT}
document.getElementById('build').addEventListener('click', function () { post('dashboard-action', ${told}); });
})();</script>`;
}
