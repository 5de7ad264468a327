// Gives the open deck another design, or makes it blank again.
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import type { PageLocale } from '../../generation/blank-create/blank-pages.ts';
import { applyDeckTemplate, type DeckTemplateRequest } from '../../generation/blank-create/starter-deck.ts';
import { showEditedFile } from '../open-page/changes/reload-page.ts';
import { designStep } from '../open-page/changes/whole-page-steps.ts';
import { livePage } from '../open-page/live-page.ts';
import { holdAutosave } from '../open-page/saving/autosave.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { peopleOnPage } from '../open-page/together/people-on-page.ts';

/**
 * `wordsOf` reads what the slides of a page say; the kit lays them out anew. What is written meanwhile stays, and where it doesn't go
 * together with the design, so does the deck. True when the deck has the design.
 */
export async function deckTemplateApply(
  kit: DeckTemplateRequest['kit'],
  wordsOf: (page: string) => DeckTemplateRequest['words'],
  { t, locale }: PageLocale,
): Promise<boolean> {
  const page = livePage();
  if (!page) return false;
  await flushPendingSave();
  const keepStep = designStep();
  const goOnSaving = holdAutosave(page);
  const path = page.filePath;
  try {
    const text = page.text();
    const words = wordsOf(text);
    const readFrom = peopleOnPage.get().length > 1 ? text : undefined;
    const title = pageNameForPath(path, t);
    const isMade = await applyDeckTemplate({ path, kit, locale, title, t, words, readFrom });
    trackFeature('deck.template_apply', { variant: !kit ? 'blank' : words.length > 0 ? 'reflow' : 'kit' });
    const landing = isMade && (await showEditedFile(path));
    if (landing && landing !== 'outvoted') {
      keepStep();
      return true;
    }
    showToast(t(landing ? 'deck.templateOutvoted' : 'deck.templateFailed'), { kind: 'error' });
    return false;
  } finally {
    goOnSaving();
  }
}
