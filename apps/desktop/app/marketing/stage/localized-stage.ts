// The demos in the visitor's language. A language's table is a file of its own, fetched by the first stage that shows in it;
// until it is here, and if it doesn't come, the stage speaks English.
import { useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { frameWord } from '../../onboarding/scenes/frame-words.ts';
import type { AtLabel } from './at-rows.ts';
import { CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME, VYR_CARDS } from './demos/cards.ts';
import { STAGE_DEMOS } from './demos/stage-demos.ts';
import { localizeDemo, type StageLang, type StageTable, stageDate, stageText } from './localize.ts';

export interface LocalizedStage {
  lang: StageLang;
  STAGE_DEMOS: typeof STAGE_DEMOS;
  VYR_CARDS: typeof VYR_CARDS;
  CARD_CHECKS: typeof CARD_CHECKS;
  CARD_DATA: typeof CARD_DATA;
  CARD_FORM: typeof CARD_FORM;
  CARD_GAME: typeof CARD_GAME;
  /** An English text of the stage in that language. */
  s(text: string): string;
  date(date: Date): string;
}

const FILES = import.meta.glob<StageTable>('../../i18n/stage/*.json', { import: 'default' });
const EMPTY: StageTable = {};

/** What has come since the page was opened. */
const tables = new Map<string, StageTable>();
const bundles = new Map<string, LocalizedStage>();

export function useLocalizedStage(): LocalizedStage {
  const { locale, t } = useTranslation();
  const table = useTable(locale);
  return useMemo(() => {
    if (locale === 'en' || !table) return englishStage();
    const label: AtLabel = (key) =>
      frameWord(t, `toolDialogs.insertMenu.${key}` as Parameters<typeof frameWord>[1]);
    // The app's own words may come later than the table.
    const key = [locale, Object.keys(table).length, label('drawImage')].join('|');
    return build({ locale, dict: table, label }, key);
  }, [locale, table, t]);
}

export function englishStage(): LocalizedStage {
  return build({ locale: 'en', dict: EMPTY }, 'en');
}

function build(lang: StageLang, key: string): LocalizedStage {
  const known = bundles.get(key);
  if (known) return known;
  const own = <Demos>(demos: Demos): Demos => localizeDemo(demos, lang);
  const bundle: LocalizedStage = {
    lang,
    STAGE_DEMOS: own(STAGE_DEMOS),
    VYR_CARDS: own(VYR_CARDS),
    CARD_CHECKS: own(CARD_CHECKS),
    CARD_DATA: own(CARD_DATA),
    CARD_FORM: own(CARD_FORM),
    CARD_GAME: own(CARD_GAME),
    s: (text) => stageText(text, lang),
    date: (date) => stageDate(date, lang.locale),
  };
  bundles.set(key, bundle);
  return bundle;
}

/** Null while it is on its way. A table that failed to come is fetched again by the next stage. */
function useTable(locale: string): StageTable | null {
  const [failed, setFailed] = useState('');
  const [, setCount] = useState(0);
  const load = loaderFor(locale);
  useEffect(() => {
    if (!load || tables.has(locale)) return;
    let isCurrent = true;
    load().then(
      (table) => {
        tables.set(locale, table);
        if (isCurrent) setCount((count) => count + 1);
      },
      (error) => {
        const err = String((error as Error)?.message ?? error).slice(0, 120);
        log.warn('[home-stage] language table failed', { locale, err });
        if (isCurrent) setFailed(locale);
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [locale, load]);
  return tables.get(locale) ?? (load && failed !== locale ? null : EMPTY);
}

function loaderFor(locale: string): (() => Promise<StageTable>) | undefined {
  return FILES[`../../i18n/stage/${locale}.json`];
}

const log = createLogger('HomeStage');
