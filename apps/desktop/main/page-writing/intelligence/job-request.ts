// Asks a model for proposals about a page: what to do next, what a careful reader would raise, what to begin with.
import { OUTLINE_TAB_LINE } from '#shared/documents/intelligence/outline-text.ts';
import { languageName, normalizeLocale } from '#shared/text/text-language.ts';
import type { PromptVars } from '../prompts/template-syntax.ts';
import type { CleanReading } from './page-reading.ts';

export interface PageIntelligenceJob {
  id: string;
  /** Its template. */
  prompt: string;
  callId: string;
  /** What its kept answers depend on. */
  keyedBy: readonly string[];
}

export interface ModelRoute {
  maxTokens: number;
  temperature: number;
}

export interface RequestOptions {
  prompt: (name: string, vars?: PromptVars) => string;
  route: ModelRoute;
}

export interface ModelRequest {
  callId: string;
  route: ModelRoute;
  system: string;
  messages: { role: 'user'; content: string; images?: unknown[] }[];
  maxTokens: number;
  temperature: number;
}

export interface JobMaterial {
  /** For a page that is still blank: what stands beside it. */
  folder?: { text: string };
  /** From further down the page. */
  later?: string;
  /** Passages of the person's other files. */
  sources?: string;
  picture?: unknown;
}

const KIND_WORDS = { doc: 'document', deck: 'deck', page: 'page' };

export function kindWord(kind: CleanReading['kind']): string {
  return KIND_WORDS[kind];
}

export function buildPageIntelligenceRequest(
  job: PageIntelligenceJob,
  reading: CleanReading,
  { prompt, route }: RequestOptions,
  material: JobMaterial = {},
): ModelRequest {
  const { kind, locale, fixed, slide, slides, text } = reading;
  const word = kindWord(kind);
  const tabs = text.split('\n').flatMap((line) => OUTLINE_TAB_LINE.exec(line.trim())?.[2] ?? []);
  const system = prompt(job.prompt, {
    hasPicture: material.picture !== undefined,
    kind: word,
    sheet: reading.sheet,
    locale,
    language: languageName(normalizeLocale(locale)),
    fixed:
      job.keyedBy.includes('fixed') && fixed.length > 0 ? fixed.map((ask) => `"${ask}"`).join(', ') : '(none)',
    deck: kind === 'deck' && slides !== undefined,
    slide: job.keyedBy.includes('slide') ? String(slide ?? 1) : '',
    slides: slides ? String(slides) : '',
    tabs: kind === 'doc' ? tabs.join(', ') : '',
  });
  const content = material.folder
    ? blankPage(reading, material.folder.text, word)
    : writtenPage(job, reading, material, word);
  return {
    callId: job.callId,
    route,
    system,
    messages: [
      { role: 'user', content, ...(material.picture !== undefined && { images: [material.picture] }) },
    ],
    maxTokens: route.maxTokens,
    temperature: route.temperature,
  };
}

function blankPage({ pagePath, title }: CleanReading, folder: string, word: string): string {
  const file = pagePath.split('/').at(-1) || '(none)';
  return `${folder}\n\nTHIS ${word.toUpperCase()} (blank)\nFile name: ${file}\nTitle: ${title || '(none yet)'}`;
}

function writtenPage(
  job: PageIntelligenceJob,
  { title, text, changed }: CleanReading,
  { later, sources }: JobMaterial,
  word: string,
): string {
  const changes = changed.map(
    ({ label, was, now }) => `- ${label ? `${label}: ` : ''}${was || '(new)'} → ${now}`,
  );
  return [
    `Title: ${title || '(none)'}\n\n${text}`,
    later && `LATER IN THE ${word.toUpperCase()}\n${later}`,
    sources && `THE AUTHOR'S OWN FILES\n${sources}`,
    job.id === 'semantic-check' && changes.length > 0 && `JUST CHANGED BY THE AUTHOR\n${changes.join('\n')}`,
  ]
    .filter(Boolean)
    .join('\n\n');
}
