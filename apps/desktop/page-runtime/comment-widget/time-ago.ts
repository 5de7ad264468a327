/** How long ago something was said, in the language of the words around it: those may not be translated yet. */
import { COMMENT_STRINGS } from '#shared/frame/comment-strings.ts';
import { shortAgeStyle } from '#shared/text/short-age.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';

const STEPS: [Intl.RelativeTimeFormatUnit, number][] = [
  ['year', 31_536_000],
  ['month', 2_592_000],
  ['week', 604_800],
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
];

export function timeAgo(time: string, now = Date.now()): string {
  const seconds = (now - Date.parse(time)) / 1000;
  const step = STEPS.find(([, length]) => seconds >= length);
  if (!step) return tr('comments.now');
  const isEnglish = tr('comments.now') === COMMENT_STRINGS['comments.now'];
  const language = isEnglish ? 'en' : tr('language');
  const [unit, length] = step;
  const format = new Intl.RelativeTimeFormat(language, { style: shortAgeStyle(unit, language) });
  return format.format(-Math.floor(seconds / length), unit);
}
