// What the files of a set are about, out of the words for which they were found.
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';

export interface SetTopic {
  topic: string;
  /** The words asked for the newest. */
  newest: boolean;
}

const words = (list: string): ReadonlySet<string> => new Set(list.split(' '));

const KINDS = words(
  'file files document documents doc docs pdf pdfs photo photos picture pictures image images screenshot screenshots video ' +
    'videos clip clips film films recording recordings spreadsheet spreadsheets sheet sheets presentation presentations slides ' +
    'paper papers ảnh hình phim tệp',
);
const ALL = words('all every everything each whole tất cả mọi');
const PERIODS = words(
  'today yesterday day days week weeks month months quarter year years last this past previous recent since before after ' +
    'spring summer autumn fall winter hôm nay qua tuần tháng năm trước này ngoái',
);
const MONTHS = words(
  'january february march april may june july august september october november december ' +
    'jan feb mar apr jun jul aug sep sept oct nov dec',
);
/** They say how a file came to be, and nothing of what it is about. */
const MADE = words('made taken shot created written saved sent received scanned downloaded edited changed');
const HOW_MANY = words('one two three four five six seven eight nine ten some few several many both couple');
const EMPTY = words(
  'the a an of in on at from for to with and or my our your their his her its that which i we me us newest latest của và trong từ',
);

export function setTopic(typed: string): SetTopic {
  if (!typed.trim()) return { topic: '', newest: false };
  const reading = readingOf(typed);
  const isDated = Boolean(reading?.dateRange || reading?.years.length);
  const isDropped = (word: string): boolean =>
    KINDS.has(word) ||
    MADE.has(word) ||
    (reading?.wantsAll === true && ALL.has(word)) ||
    (isDated && (PERIODS.has(word) || MONTHS.has(word) || /^\d{4}$/.test(word)));
  const content = (reading?.query || typed)
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word && !isDropped(word));
  const isTold = (word: string) => !EMPTY.has(word) && !HOW_MANY.has(word) && !/^\d+$/.test(word);
  const first = content.findIndex(isTold);
  const topic = first < 0 ? [] : content.slice(first, content.findLastIndex(isTold) + 1);
  return { topic: topic.join(' '), newest: reading?.wantsLatest === true };
}

function readingOf(typed: string): ReturnType<typeof parseRequestV2> | null {
  try {
    return parseRequestV2(typed);
  } catch {
    return null;
  }
}
