// The demos in the visitor's language. A language's table is a file of its own, fetched by the first stage that shows in it;
// until it is here, and if it doesn't come, the stage speaks English.
import { useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { areaDictionary } from '../../core/words/area-dictionary.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Dictionary } from '../../core/words/translate.ts';
import type { AtLabel } from './at-rows.ts';
import { CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME, VYR_CARDS } from './demos/cards.ts';
import { STAGE_DEMOS } from './demos/stage-demos.ts';
import { insertMenuWord } from './insert-menu-word.ts';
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

const FILES = import.meta.glob<Dictionary>('../../i18n/stage/*.json', { import: 'default' });
const LOADERS = Object.fromEntries(
  Object.entries(FILES).map(([path, load]) => [path.replace(/^.*\/|\.json$/g, ''), load]),
);
const EMPTY: StageTable = {};

const tables = areaDictionary('home-stage', LOADERS, createLogger('HomeStage'));
const bundles = new Map<string, LocalizedStage>();

export function useLocalizedStage(): LocalizedStage {
  const { locale, t } = useTranslation();
  const table = useTable(locale);
  return useMemo(() => {
    if (locale === 'en' || !table) return englishStage();
    const label: AtLabel = (key) => insertMenuWord(t, key);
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

/** Null while it is on its way. */
function useTable(locale: string): StageTable | null {
  const [settled, setSettled] = useState('');
  useEffect(() => {
    let isCurrent = true;
    void tables.load(locale).then(() => isCurrent && setSettled(locale));
    return () => {
      isCurrent = false;
    };
  }, [locale]);
  return tables.table(locale) ?? (settled === locale ? EMPTY : null);
}
