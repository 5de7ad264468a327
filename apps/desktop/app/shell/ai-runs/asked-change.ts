// Changes one page as a person has asked. When nothing comes of it, the bar over the page has the request again.
import { parentOf } from '#shared/files/drive-path.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import type { ChatCreateRequest } from '../../chat/create-request.ts';
import { noteBegun } from '../../chat/store/waiting-handoffs.ts';
import { getHeldItems } from '../../create/materials/held.ts';
import type { ElementAiContext } from '../../editor/frame/menu-actions.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import {
  consumeAskedMaterials,
  consumeHeldMaterials,
  materialsAskedAbout,
} from '../creating/attached-materials.ts';
import { endLeftFlow } from '../creating/end-create-flow.ts';
import { chatBuild, endChatBuild } from '../creating/flow/chat-host.ts';
import { displayNameOf } from '../files/item-name.ts';
import { pathLater } from '../files/path-moves.ts';
import { livePageCopy } from '../open-page/changes/page-copy.ts';
import { openFile } from '../open-page/open-file.ts';
import { pageViewer } from '../open-page/page-viewer.ts';
import { place } from '../place/place.ts';
import { addAILogEntry } from './activity-log.ts';
import { elementNamedIn } from './element/named-element.ts';
import { lastAiEditRequest } from './run-status.ts';
import { isAnotherRunning } from './run-steps.ts';
import { shownSlide } from './shown-slide.ts';
import { aiWorkOnFile } from './work-on-file.ts';

/** `aiPrompt` is the request together with the answers to the questions about it. Settles when the run has ended. */
export async function changeAsAsked(
  filePath: string,
  prompt: string,
  aiPrompt: string,
  { isFromPage = false } = {},
): Promise<void> {
  const element = partAskedFor(filePath, prompt, isFromPage);
  if (isAnotherRunning()) {
    returnedRequest.set({ pagePath: filePath, prompt });
  } else if (element) {
    addAILogEntry({ type: 'user', source: 'folder-edit', content: prompt, context: { filePath } });
    lastAiEditRequest.set(null);
    endChange();
    const { aiEditScopedElement } = await import('./element/scoped-edit.ts');
    const pathNow = pathLater(filePath);
    const giveBack = () => returnedRequest.set({ pagePath: pathNow(), prompt });
    return aiEditScopedElement(element, aiPrompt, undefined, giveBack);
  } else {
    addAILogEntry({ type: 'user', source: 'folder-edit', content: prompt, context: { filePath } });
    const { materialIds } = await (isFromPage ? consumeHeldMaterials() : consumeAskedMaterials());
    const asked = isFromPage ? undefined : chatBuild.get()?.request;
    const doneLater = asked && ((path: string) => void showInChat(asked, path));
    const end = await aiWorkOnFile(filePath, aiPrompt, undefined, { materialIds, typed: prompt, doneLater });
    // The conversation that has asked for it shows the page, and doesn't offer to do the same once more.
    if (!isFromPage && end.outcome === 'done') endChatBuild(end.openPath, end.outcome);
  }
  endChange();
}

/** The conversation has stopped waiting for it by now, and may offer to do it. */
async function showInChat(asked: ChatCreateRequest, path: string): Promise<void> {
  noteBegun(asked);
  const { recordMade } = await import('../../chat/store/handoffs.ts');
  const title = displayNameOf(path);
  await recordMade(asked.threadId, { path, folderPath: parentOf(path), title, inFiles: true });
}

/** What was attached to it may have been given back, too. */
function endChange(): void {
  endLeftFlow({ reason: 'page-edit' });
}

/** A small request takes no page from its writer. Whatever is attached is for the whole page. */
function partAskedFor(filePath: string, prompt: string, isFromPage: boolean): ElementAiContext | null {
  const page = livePageCopy();
  const hasFrame = pageViewer.current !== null && !place.get().previewMode;
  if (openFile.get()?.filePath !== filePath || !page || !hasFrame) return null;
  const attached = isFromPage ? [] : materialsAskedAbout();
  if (attached.length + getHeldItems().length > 0) return null;
  const doc = page.copy.source.current?.doc;
  const found = doc && elementNamedIn(doc, prompt, shownSlide());
  if (!found) return null;
  const { id, tagName } = found;
  return { cssSelector: selectorForElementId(id), tagName, outerHTML: '', textContent: '' };
}
