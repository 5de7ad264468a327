// What kind of picture an ask names, what kind a found row is, and what the screen of a screenshot shows.

import type { FindRow } from '../records/find-row.ts';

export type MediaKind = 'video' | 'screenshot' | 'photo' | 'doc';
export type ScreenKind = 'design' | 'code' | 'web' | 'chat' | 'sheet' | 'doc';

/**
 * The g flag is there for counting matches. Lists that are used with test() pass "iu" instead,
 * because a global pattern remembers where it stopped and could miss a match in the next text.
 */
const words = (list: string, flags = 'giu'): RegExp =>
  new RegExp(`(?<![\\p{L}\\p{N}_])(?:${list.replaceAll(' ', '\\s{1,3}')})(?![\\p{L}\\p{N}_])`, flags);

const ASKED = {
  video: words('videos?|clips?|recordings?|footage|quay màn hình|đoạn phim', 'iu'),
  screenshot: words(
    'screenshots?|screen[ -]?shots?|screen[ -]?caps?|screencaps?|screen[ -]?grabs?|chụp màn hình',
    'iu',
  ),
  photo: words(
    'photos?|pictures?|pics?|selfies?|snaps?|ảnh chụp(?! màn hình)|ảnh(?! chụp)|bức ảnh|tấm ảnh|hình chụp',
    'iu',
  ),
  image: words('images?|hình ảnh', 'iu'),
};

/** The kinds of picture that an ask names, or null. */
export function askKinds(text: string): Exclude<MediaKind, 'doc'>[] | null {
  const ask = text.normalize('NFC');
  const kinds: Exclude<MediaKind, 'doc'>[] = [];
  // A video may be named beside one of the others, but a screenshot rules out a photo:
  // "screenshots and pictures" gives just screenshots. The general word for images counts only
  // when nothing more exact was found, so "a video and images" stays a video.
  if (ASKED.video.test(ask)) kinds.push('video');
  if (ASKED.screenshot.test(ask)) kinds.push('screenshot');
  // "Hình ảnh" is any picture.
  else if (ASKED.photo.test(ask.replace(/hình\s{1,3}ảnh/giu, ' '))) kinds.push('photo');
  if (kinds.length === 0 && ASKED.image.test(ask)) kinds.push('photo', 'screenshot');
  return kinds.length > 0 ? kinds : null;
}

const VIDEO_NAME = /\.(?:mp4|m4v|mov|avi|mkv|webm|wmv|mpe?g|3gp)$/i;
const PICTURE_NAME = /\.(?:jpe?g|png|gif|webp|heic|heif|tiff?|bmp|avif|svg)$/i;
const SCREENSHOT_NAME = /^(?:screen[ _-]?shot|ảnh\s?chụp\s?màn\s?hình)(?!\p{L})/iu;
const DOC_KINDS = new Set(['pdf', 'doc', 'sheet', 'slides', 'text']);

/**
 * The name's ending decides where the kind is missing, and video is tested before picture. A
 * picture is a screenshot if its look says so or its name begins like one; NFC joins letters and
 * accents that a file name may hold apart.
 */
export function kindOf({ kind = '', name, look }: Pick<FindRow, 'kind' | 'name' | 'look'>): MediaKind | null {
  if (kind === 'video' || VIDEO_NAME.test(name)) return 'video';
  if (kind === 'image' || PICTURE_NAME.test(name)) {
    return look?.screenshot || SCREENSHOT_NAME.test(name.normalize('NFC')) ? 'screenshot' : 'photo';
  }
  return DOC_KINDS.has(kind) ? 'doc' : null;
}

const STRONG_DESIGN = words(
  'virtuoso|cadence|schematics?|pcb|gds(?:ii)?|polygons?|metal ?\\d|poly|drc|lvs|figma|sketch|illustrator|photoshop|wireframes?|mockups?|artboards?',
);
const WEAK_DESIGN = words('layouts?|designs?|canvas|layers?');
/**
 * Each brace, semicolon, arrow, keyword or tag is one match, so "const a = 1; return a;" counts 4.
 * Fewer than LEAST_CODE score nothing, since prose has a semicolon now and then.
 */
const CODE =
  /[{};]|=>|(?<![\p{L}\p{N}_])(?:function|const|let|var|import|export|def|return|class|public|void|git|npm)(?![\p{L}\p{N}_])|<\/?[A-Za-z]{1,20}>|\$ [\p{L}\p{N}_]/gu;
const WEB_ADDRESS = /https?:\/\/|(?<![\p{L}\p{N}])www\.|[\p{L}\p{N}-]\.(?:com|org|net|io|vn)(?![\p{L}\p{N}])/iu;
const WEB = words('search|sign in|log in|cookies|google|safari|chrome|menu|home');
const CHAT = words('messages?|reply|replied|typing|imessage|whatsapp|slack|messenger|delivered|seen|zalo|chat');
const NUMBER = /\p{N}[\p{N}.,]*/gu;
const SHEET = words('sum|total|average|column|sheet|excel|numbers|qty|amount', 'iu');

const LEAST_SCORE = 2;
const LEAST_CODE = 3;
const LEAST_WORDS = 25;

/** What the screen of a screenshot shows; null for other rows and where nobody can tell. */
export function screenOf(row: Pick<FindRow, 'kind' | 'name' | 'look' | 'snippet'>): ScreenKind | null {
  if (kindOf(row) !== 'screenshot') return null;
  const text = [row.snippet ?? '', ...(row.look?.tags ?? [])].join(' ');
  // Needs patterns with the g flag; without it match() returns one match and its groups, and the
  // length would be no count.
  const count = (re: RegExp): number => text.match(re)?.length ?? 0;
  const code = count(CODE);
  const numbers = count(NUMBER);
  // The order settles ties, for a later kind has to score more than the best so far. Figures score
  // a fixed 3, from ten numbers on, or from six beside a word such as "total".
  const scores: [ScreenKind, number][] = [
    ['design', 2 * count(STRONG_DESIGN) + count(WEAK_DESIGN)],
    ['code', code >= LEAST_CODE ? code : 0],
    ['web', (WEB_ADDRESS.test(text) ? 3 : 0) + count(WEB)],
    ['chat', count(CHAT)],
    ['sheet', numbers >= 10 || (numbers >= 6 && SHEET.test(text)) ? 3 : 0],
  ];
  const best = scores.reduce((most, score) => (score[1] > most[1] ? score : most));
  if (best[1] >= LEAST_SCORE) return best[0];
  // Text without a clear winner is a doc if it is long enough; the words of the tags count too.
  return count(/\S+/g) >= LEAST_WORDS ? 'doc' : null;
}
