// The requests that links name, each in the languages that the staff have written or let translate.
import { randomUUID } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { PromptLinkRow, TranslateAnswer } from '#shared/service/admin/switches.ts';
import { MAX_PROMPT_CHARS } from '#shared/service/prompt-links.ts';
import { appLocaleFromTag } from '#shared/text/app-locale.ts';
import { translated } from '../../ai/doc-tools/word-list.ts';
import type { World } from '../../serving/area.ts';
import { KeptList } from '../../serving/kept-list.ts';
import { oneForEach } from '../../serving/one-for-each.ts';

interface Text {
  text: string;
  /** The revision of the English text that it says the same as. */
  revision: number;
  isByHand: boolean;
}

interface PromptLink {
  id: string;
  slug: string;
  uses: number;
  /** Goes up whenever the English text changes. */
  revision: number;
  texts: Record<string, Text>;
}

const APP_TEXTS = join(import.meta.dirname, '../../../desktop/app/i18n/main');
/** The languages of the app. */
const LOCALES = ['en', ...readdirSync(APP_TEXTS).map((name) => name.replace('.json', ''))];

const byHand = (text: string, revision = 1): Text => ({ text, revision, isByHand: true });

const samples = (): PromptLink[] => [
  {
    id: 'fair',
    slug: 'fair',
    uses: 214,
    revision: 2,
    texts: {
      en: byHand('A page for our neighbourhood fair, with a programme and a map', 2),
      de: byHand('Eine Seite für unser Nachbarschaftsfest, mit Programm und Karte', 2),
      fr: byHand('Une page pour notre fête de quartier, avec un programme'),
      es: { ...byHand('Una página para la fiesta del barrio, con un programa'), isByHand: false },
    },
  },
  {
    id: 'class-trip',
    slug: 'class-trip',
    uses: 37,
    revision: 1,
    texts: { en: byHand('A presentation for parents about the class trip to the coast') },
  },
];

class PromptLinks {
  readonly #links: KeptList<PromptLink>;
  #waiting: NodeJS.Timeout | null = null;

  constructor(folder: string) {
    this.#links = new KeptList(join(folder, 'admin', 'prompt-links.json'), samples());
  }

  get rows(): PromptLinkRow[] {
    return this.#links.all.map(rowOf);
  }

  /** What the link asks for, in this language if it has it. Counts as one use. */
  follow(slug: string, tag: string | null | undefined): string | null {
    const link = this.#links.all.find((one) => one.slug === slug);
    if (!link) return null;
    link.uses++;
    this.#keepUses();
    const locale = appLocaleFromTag(tag);
    return (Object.hasOwn(link.texts, locale) ? link.texts[locale]! : link.texts.en!).text;
  }

  /** Whoever follows a link waits for no disk. A crash may lose the last minute's. */
  #keepUses(): void {
    this.#waiting ??= setTimeout(() => {
      this.#waiting = null;
      try {
        this.#links.change([], {});
      } catch (error) {
        console.warn('[prompt-links] uses not kept', error);
      }
    }, 60_000).unref();
  }

  /** Null when another link has this name. */
  add(slug: string, text: string): PromptLinkRow | null {
    if (this.#links.all.some((one) => one.slug === slug)) return null;
    const link: PromptLink = { id: randomUUID(), slug, uses: 0, revision: 1, texts: { en: byHand(text) } };
    this.#links.add(link);
    return rowOf(link);
  }

  /** An empty text takes the language away. */
  write(id: string, locale: string, text: string): PromptLinkRow | null {
    const link = this.#links.find(id);
    if (!link) return null;
    const isNewEnglish = locale === 'en' && text !== link.texts.en!.text;
    const revision = link.revision + Number(isNewEnglish);
    const { [locale]: _, ...others } = link.texts;
    this.#links.change(link, {
      revision,
      texts: text ? { ...others, [locale]: byHand(text, revision) } : others,
    });
    return rowOf(link);
  }

  /** Those that are missing; the stale ones, too, when they may be written over. */
  translate(id: string, overwrite: boolean): Required<TranslateAnswer> | null {
    const link = this.#links.find(id);
    if (!link) return null;
    const wanted = LOCALES.filter((locale) => !link.texts[locale] || (overwrite && isStale(link, locale)));
    const made = wanted.map((locale) => [locale, sampleTranslation(link.texts.en!.text, locale)] as const);
    const fits = ([, text]: readonly [string, string]) => text.length <= MAX_PROMPT_CHARS;
    const filled = made.filter(fits);
    const { revision } = link;
    const texts = filled.map(([locale, text]) => [locale, { text, revision, isByHand: false }]);
    this.#links.change(link, { texts: { ...link.texts, ...Object.fromEntries(texts) } });
    return {
      filled: filled.map(([locale]) => locale),
      failed: made.filter((one) => !fits(one)).map(([locale]) => locale),
    };
  }
}

export const promptLinksOf = oneForEach(({ options }: World) => new PromptLinks(options.folder));

export const isAppLocale = (locale: unknown): locale is string => LOCALES.includes(locale as string);

const isStale = ({ revision, texts }: PromptLink, locale: string): boolean =>
  texts[locale]!.revision < revision;

function rowOf(link: PromptLink): PromptLinkRow {
  const { id, slug, uses, texts } = link;
  const locales = Object.keys(texts);
  const rows = locales.map((locale) => {
    const { text, isByHand } = texts[locale]!;
    return [locale, { text, isByHand, isStale: isStale(link, locale) }];
  });
  return {
    id,
    slug,
    uses,
    texts: Object.fromEntries(rows),
    missingLocales: LOCALES.filter((locale) => !texts[locale]),
    localesStale: locales.filter((locale) => isStale(link, locale)).length,
  };
}

/** Nobody translates here: it says so itself. */
const sampleTranslation = (text: string, locale: string): string =>
  `[${locale}, sample] ${translated(text, locale)}`;
