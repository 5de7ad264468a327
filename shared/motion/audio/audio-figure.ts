// What is read aloud, as it stands in a page: with its title, a player, and its words for those who would rather read.
import { escapeHtml } from '../../text/escape-html.ts';

const LONGEST_TITLE = 200;
const TRANSCRIPT: Readonly<Record<string, string>> = {
  de: 'Abschrift',
  es: 'Transcripción',
  fr: 'Transcription',
  it: 'Trascrizione',
  ja: '文字起こし',
  nl: 'Transcript',
  pl: 'Transkrypcja',
  pt: 'Transcrição',
  sv: 'Utskrift',
  zh: '文字稿',
};

/** `src` may be relative to the page. */
export function audioFigure(src: string, title: string, script: string, lang?: string): string {
  const lines = script
    .split(/\r\n?|\n/)
    .map((line) => line.trim())
    .filter((line) => line && !/^\[\s*pause/i.test(line));
  const word = TRANSCRIPT[lang?.slice(0, 2).toLowerCase() ?? ''] ?? 'Transcript';
  const transcript = lines.length
    ? `<details><summary>${word}</summary>${lines.map((line) => `<p>${escapeHtml(line)}</p>`).join('')}</details>`
    : '';
  return (
    '<figure class="lx-el-audio" style="margin:0">' +
    `<figcaption style="font-weight:600">${escapeHtml(title.slice(0, LONGEST_TITLE))}</figcaption>` +
    `<audio controls preload="metadata" src="${escapeHtml(src)}" style="width:100%"></audio>` +
    `${transcript}</figure>`
  );
}

/** "0:07", "12:30", "1:02:03". */
export function clockOf(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds));
  const two = (count: number) => String(count).padStart(2, '0');
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60];
  return hours ? `${hours}:${two(minutes)}:${two(whole % 60)}` : `${minutes}:${two(whole % 60)}`;
}
