// The plan that the sections of a document and the slides of a deck are written from.
import { line } from '#shared/device-ai/words/clean-text.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

const REQUEST_MAX = 3000;
const MOST_SECTIONS = 12;
const LANGUAGE = /^[a-z]{2,3}(?:-[A-Za-z\d]{2,8})?$/;

export interface CreatePlan {
  lang: string;
  title: string;
  subtitle: string;
  kicker: string;
  sections: { title: string; holds: string }[];
}

/** Null without a title or a section that has one. */
export function cleanPlan(value: unknown): CreatePlan | null {
  const outline = objectIn(value);
  const title = line(outline.title, 120);
  const sections = listIn(outline.sections)
    .map(objectIn)
    .map((section) => ({ title: line(section.title, 90), holds: line(section.holds, 160) }))
    .filter((section) => section.title)
    .slice(0, MOST_SECTIONS);
  if (!title || sections.length === 0) return null;
  const { lang } = outline;
  return {
    title,
    sections,
    lang: typeof lang === 'string' && LANGUAGE.test(lang) ? lang : 'en',
    subtitle: line(outline.subtitle, 140),
    kicker: line(outline.kicker, 40),
  };
}

/** The same for every part of one work, so that the model reads it once. */
export function planText(request: unknown, { lang, title, subtitle, sections }: CreatePlan): string {
  const asked = (typeof request === 'string' ? request : '')
    .replace(/<\/?request\b[^>]*>/gi, ' ')
    .trim()
    .slice(0, REQUEST_MAX);
  return [
    ...['<request>', asked, '</request>'],
    ...[`<plan lang="${lang}">`, `Title: ${title}`],
    ...(subtitle ? [`Subtitle: ${subtitle}`] : []),
    ...sections.map(({ title, holds }, i) => `${i + 1}. ${title}${holds ? ` — ${holds}` : ''}`),
    '</plan>\n',
  ].join('\n');
}
