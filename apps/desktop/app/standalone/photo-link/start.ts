// The page that somebody sees who was given the address of some photos: small pictures, a choice, and then the originals.
import type { PickNote } from '#shared/crypto/link/pick-card.ts';
import { filled } from '#shared/page/dom/reader-words.ts';
import { PHOTO_LINK_WORDS } from '#shared/page/reader-words.ts';
import type { VisitedRequest } from '#shared/teammate/records/photo-links.ts';
import { lonePageWords } from '../lone-page-words.ts';
import { drawPhotos, type PhotoTiles } from './photo-tiles.ts';
import { type LinkVisit, linkVisit, type OpenedLink } from './visited-link.ts';

const AGAIN_MS = 3000;
/** The sender may take days. */
const LONGEST_MS = 15_000;
const ENDED = [404, 410];
const place = <Piece extends HTMLElement>(id: string) => document.getElementById(id) as Piece;

let words = PHOTO_LINK_WORDS;
let language = 'en';
// Runs up to its first await while the constants further down don't exist yet. What needs them has
// to stay behind that await.
void start();

async function start(): Promise<void> {
  ({ words, language } = await lonePageWords(PHOTO_LINK_WORDS));
  document.title = place('title').textContent = words.linkTitle;
  const visit = linkVisit(location);
  if (!visit) return say(words.linkBroken);
  try {
    const link = await visit.open();
    const tiles = drawPhotos(place('photos'), visit, {
      words,
      count: link.count,
      // The callback names tiles before it is assigned. That works because it is called only after
      // a press on a save button.
      failed: (error) => fail(error, tiles),
    });
    introduce(link);
    // A browser that has asked before goes on with its requests, and any other gets the choice.
    // Errors of follow are caught here, where the tiles exist and can be taken away. The outer
    // catch can only show words.
    if (requestsOf(visit).length > 0) await follow(visit, tiles, link).catch((error) => fail(error, tiles));
    else offer(visit, tiles, link);
  } catch (error) {
    say(wordsFor(error));
  }
}

/** What was taken back isn't shown any longer. */
function fail(error: unknown, tiles: PhotoTiles): void {
  // Only an ended link clears the page. After any other error the tiles stay, so that it can be
  // tried again.
  if (hasEnded(error)) {
    tiles.end();
    place('choice').hidden = place('more').hidden = true;
  }
  say(wordsFor(error));
  showStatus();
}

function introduce({ card: { from, title }, expiresAt }: OpenedLink): void {
  const heading = title ?? (from ? filled(words.linkTitleFrom, { name: from }) : words.linkTitle);
  place('title').textContent = document.title = heading;
  const day = new Date(expiresAt).toLocaleDateString(language, { day: 'numeric', month: 'long' });
  // The sender is named here only when a title fills the heading. Without a title the heading
  // names the sender already.
  const about = [title && from && filled(words.linkFrom, { name: from }), filled(words.linkUntil, { day })];
  place('about').textContent = about.filter(Boolean).join(' ');
}

/**
 * Runs again when more photos are wanted. The handlers are assigned rather than added, so the
 * second round replaces those of the first.
 */
function offer(visit: LinkVisit, tiles: PhotoTiles, link: OpenedLink): void {
  const { card, mode } = link;
  const form = place<HTMLFormElement>('choice');
  const button = place<HTMLButtonElement>('get');
  const name = place<HTMLInputElement>('name');
  const contact = place<HTMLInputElement>('contact');
  const join = place<HTMLInputElement>('join');
  const count = () => {
    const { length } = tiles.chosen();
    button.disabled = length === 0;
    const gets = mode === 'open' ? words.linkGet : words.linkAsk;
    button.textContent = length === 0 ? words.linkChoose : filled(gets, { count: length });
    // With everything left already chosen, the same button clears the choice.
    place('all').textContent = length === tiles.left() ? words.linkNone : words.linkAll;
  };
  form.hidden = false;
  place('join-line').hidden = !card.join;
  place('join-words').textContent = card.team
    ? filled(words.linkJoinTeam, { team: card.team })
    : words.linkJoin;
  // Otherwise nobody could answer.
  join.onchange = () => {
    contact.required = join.checked;
  };
  place('all').onclick = () => {
    // With 3 of 5 chosen this chooses all 5, and with 5 of 5 it clears them. The count has to
    // follow, as no change event comes.
    tiles.chooseAll(tiles.chosen().length < tiles.left());
    count();
  };
  tiles.choosable(count);
  if (link.count === 1) tiles.chooseAll(true);
  count();
  form.onsubmit = async (event) => {
    event.preventDefault();
    // On a phone, the fields may lie far below the button.
    if (!name.value && !isInSight(name)) {
      // This only points to the empty field. Once it is in sight, the next press sends the request
      // without a name.
      name.scrollIntoView({ block: 'center' });
      return name.focus({ preventScroll: true });
    }
    // Keeps a second press from sending the request twice. After an error, count enables the
    // button again if photos are still chosen.
    button.disabled = true;
    // Blank fields leave no key. If none is left, request sends null instead of a sealed note.
    const note: PickNote = {
      ...(name.value.trim() && { name: name.value }),
      ...(contact.value.trim() && { contact: contact.value }),
      ...(join.checked && { join: true }),
    };
    try {
      // Has to come before follow, which reads the kept requests to know what to look for.
      keepRequest(visit, await visit.request(tiles.chosen(), note));
      form.hidden = true;
      showStatus();
      await follow(visit, tiles, link);
    } catch (error) {
      count();
      fail(error, tiles);
    }
  };
}

/** Until all that was asked for is here. Whoever comes back by the same address goes on there. */
async function follow(visit: LinkVisit, tiles: PhotoTiles, link: OpenedLink): Promise<void> {
  const requests = requestsOf(visit);
  let open = requests;
  let pause = AGAIN_MS;
  let before = '';
  while (open.length > 0) {
    const unfinished: string[] = [];
    let now = '';
    for (const request of open) {
      // An ended link stops the whole loop. Any other failure gives null, and the request is
      // looked at again in the next round.
      const state = await visit.state(request).catch((error) => {
        if (hasEnded(error)) throw error;
        return null;
      });
      now += `${state?.status} ${state?.there.length} `;
      if (state) tiles.offer(state.there, request);
      // Only the newest request speaks in the status line, so older ones can't overwrite its
      // words.
      if (state && request === requests.at(-1)) say(wordsOf(state, link.card.from));
      if (!state || !isOver(state)) unfinished.push(request);
    }
    open = unfinished;
    // A round without news doubles the pause: 3, 6, 12, then 15 seconds, where it stays. Any
    // change in a status or a number of photos brings it back to 3.
    pause = now === before ? Math.min(pause * 2, LONGEST_MS) : AGAIN_MS;
    before = now;
    if (open.length > 0) await nextLook(pause);
  }
  const more = place<HTMLButtonElement>('more');
  // Photos that were never offered, such as those of a declined request, can be asked for again.
  more.hidden = tiles.left() === 0;
  more.onclick = () => {
    more.hidden = true;
    say('');
    offer(visit, tiles, link);
  };
}

/** Nobody asks for a page that isn't seen; whoever comes back to it hears at once. */
function nextLook(ms: number): Promise<void> {
  // The timer and the return to the page both call look. If the time runs out while the page is
  // hidden, nothing happens and the listener stays, so coming back resolves it. Coming back early
  // also cuts the pause short.
  return new Promise((resolve) => {
    const look = (): void => {
      if (document.hidden) return;
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', look);
      resolve();
    };
    const timer = setTimeout(look, ms);
    document.addEventListener('visibilitychange', look);
  });
}

/**
 * A declined request is over whatever has arrived, and any other only when all its photos are
 * there.
 */
const isOver = ({ status, items, there }: VisitedRequest) =>
  status === 'declined' || there.length === items.length;

function wordsOf({ status, items, there }: VisitedRequest, from: string): string {
  const name = from || words.linkSender;
  if (status === 'declined') return filled(words.linkDeclined, { name });
  if (status === 'pending') return filled(words.linkAsked, { name });
  if (there.length === items.length) return words.linkThere;
  return filled(words.linkSome, { there: there.length, all: items.length });
}

/**
 * A failure without a status, such as a lost connection, counts as 0 and gets the general words.
 */
const statusOf = (error: unknown): number => (error as { status?: number }).status ?? 0;

const hasEnded = (error: unknown): boolean => ENDED.includes(statusOf(error));

function wordsFor(error: unknown): string {
  if (hasEnded(error)) return words.linkEnded;
  if (statusOf(error) === 400) return words.linkBroken;
  return words.linkFailed;
}

function say(text: string): void {
  place('status').textContent = text;
}

/** It stands above the photos. */
function showStatus(): void {
  place('title').scrollIntoView({ block: 'end' });
}

function isInSight(element: HTMLElement): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  // A field that is cut off at either edge counts as out of sight.
  return top >= 0 && bottom <= innerHeight;
}

const keyOf = ({ id }: LinkVisit) => `lx-photo-link:${id}`;

/** What this page has asked for itself: some browsers keep nothing of a site. */
const askedHere: string[] = [];

/** What this browser has asked for by this link, oldest first. */
function requestsOf(visit: LinkVisit): string[] {
  let kept: string[] = [];
  try {
    kept = localStorage.getItem(keyOf(visit))?.split(' ') ?? [];
  } catch {
    // Site data is blocked.
  }
  // A request is usually in both lists, and the Set keeps it once, at its first place. follow
  // takes the last one as the newest, so the order matters.
  return [...new Set([...kept, ...askedHere])];
}

function keepRequest(visit: LinkVisit, request: string): void {
  // Comes first, so that requestsOf includes it in what is stored below, and still returns it
  // where storage is blocked.
  askedHere.push(request);
  try {
    // Storage is read again before it is written, so requests kept by another tab meanwhile aren't
    // lost.
    localStorage.setItem(keyOf(visit), requestsOf(visit).join(' '));
  } catch {
    // It has been sent all the same, and is followed as long as the page is open.
  }
}
