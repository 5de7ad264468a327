// The gallery of templates over the active workspace, and the pages that are made from them.
import type { ReactNode } from 'react';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { templatePage } from '../../create/templates/make-from-template.ts';
import { BLANK_TEMPLATE } from '../../create/templates/ranking.ts';
import { TemplateGallery } from '../../create/templates/template-gallery.tsx';
import { fetchTemplateVarsForAIBuild } from '../../create/templates/template-variables.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { sendPageChange } from '../ai-runs/page-change.ts';
import { destinationLabel } from '../files/new-item/item-destinations.ts';
import { createEmptyPage, createNamedPage, openToWrite, type PageWords } from '../files/new-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { keepLettersFor } from '../open-page/written-ahead.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { offersPageChange } from './drive-create.ts';

export interface TemplatesRequest {
  /** Where the new page goes; the top of the workspace unless told otherwise. */
  folderPath?: string;
  category?: string | null;
  slugs?: readonly string[] | null;
}

export function TemplatesScreen({ about, onClose }: OverlayProps<TemplatesRequest | null>): ReactNode {
  const words = useTranslation();
  const workspace = useStore(activeWorkspace);
  const slug = workspace?.slug ?? '';
  const label = useShownWorkspaceName(workspace?.name ?? slug);
  const folder = about?.folderPath || slug;

  /** A guest may be asked for an account first; the gallery stays until the page is there. */
  const make = async (template: string, name: string, request = ''): Promise<void> => {
    let made: Promise<void> | undefined;
    const go = async (into: string) => {
      const path = await createFromTemplate(into, template, name, words);
      if (!path) return;
      onClose();
      if (request) fillTemplate(template, path, request, words);
    };
    guardCreate((placeNow) => {
      made = go(placeNow(folder));
    }, 'templates');
    await made;
  };
  return (
    <TemplateGallery
      place={destinationLabel(folder, label)}
      category={about?.category ?? undefined}
      slugs={about?.slugs ?? undefined}
      onCreate={(template, name) => make(template.slug, name)}
      onFill={offersPageChange() ? (template, name, prompt) => make(template.slug, name, prompt) : undefined}
      onClose={onClose}
    />
  );
}

/** Answers the new page's path, or null; the person then knows that it failed. */
export function createFromTemplate(
  folder: string,
  template: string,
  name: string,
  words: PageWords,
): Promise<string | null> {
  if (template === BLANK_TEMPLATE) return createEmptyPage(folder, name, words);
  return keepLettersFor(() => makeFromTemplate(folder, template, name, words), { hasWords: true });
}

async function makeFromTemplate(
  folder: string,
  template: string,
  name: string,
  words: PageWords,
): Promise<string | null> {
  const open = openWhenMade(openToWrite);
  const content = await templatePage(template, name, words.locale);
  if (content) return createNamedPage(folder, name, words, content, open);
  showToast(words.t('templateGallery.failed'), { kind: 'error', code: 'template_failed' });
  return null;
}

/**
 * Has Vyr write the new page as the person has asked, and as its template wants. The bar over it has what can't begin now, or
 * would ask its questions over another page.
 */
export function fillTemplate(template: string, path: string, request: string, words: PageWords): void {
  const readWishes = async (): Promise<string> => {
    const { templateGrounding, templateInstructions } = await fetchTemplateVarsForAIBuild(template);
    return templateGrounding ?? templateInstructions ?? '';
  };
  const prompt = words.t('templateGallery.fillRequest', { prompt: request });
  const isShown = openFile.get()?.filePath === path;
  if (!isShown || !sendPageChange(prompt, path, readWishes)) returnedRequest.set({ pagePath: path, prompt });
}
