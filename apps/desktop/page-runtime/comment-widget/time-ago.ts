/** How long ago something was said, in the language of the words around it: those may not be translated yet. */
import { COMMENT_STRINGS } from '#shared/frame/comment-strings.ts';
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
  const format = new Intl.RelativeTimeFormat(isEnglish ? 'en' : tr('language'), { style: 'narrow' });
  return format.format(-Math.floor(seconds / step[1]), step[0]);
}
