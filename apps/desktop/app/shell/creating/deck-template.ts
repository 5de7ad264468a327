// Gives the open deck another design, or makes it blank again.
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import type { PageLocale } from '../../generation/blank-create/blank-pages.ts';
import { applyDeckTemplate, type DeckTemplateRequest } from '../../generation/blank-create/starter-deck.ts';
import { designStep } from '../open-page/changes/design-steps.ts';
import { reloadOpenPageFromServer } from '../open-page/changes/reload-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';

/** `words` are what the slides say; the kit lays them out anew. True when the deck has the design. */
export async function deckTemplateApply(
  kit: DeckTemplateRequest['kit'],
  words: DeckTemplateRequest['words'],
  { t, locale }: PageLocale,
): Promise<boolean> {
  const path = openFile.get()?.filePath;
  if (!path) return false;
  await flushPendingSave();
  const keepStep = designStep();
  const isApplied = await applyDeckTemplate({ path, kit, locale, title: pageNameForPath(path, t), t, words });
  trackFeature('deck.template_apply', { variant: !kit ? 'blank' : words.length > 0 ? 'reflow' : 'kit' });
  if (isApplied) {
    await reloadOpenPageFromServer(path);
    keepStep();
  } else showToast(t('deck.templateFailed'), { kind: 'error' });
  return isApplied;
}
