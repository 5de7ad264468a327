// The door through which a request from a menu over the page reaches the run that fits what it is about.
import { guardAiCall } from '../../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../../core/ai/ai-routing.ts';
import { putBackText, unsentText } from '../../../core/form/unsent-text.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { signOutBeganAt } from '../../../core/session/session.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import type { ElementAiContext } from '../../../editor/frame/menu-actions.ts';
import { thisOpening } from '../../../editor/frame/page-opening.ts';
import { requestName } from '../../../editor/popup/begun-request.ts';
import { pageSelection } from '../../../editor/reports/page-selection.ts';
import { PAGE_EDIT_CALL } from '../../../generation/change-bar/sending.ts';
import {
  consumeHeldMaterials,
  giveBackMaterials,
  type RunMaterials,
} from '../../creating/attached-materials.ts';
import { pathLater } from '../../files/path-moves.ts';
import { addAILogEntry } from '../activity-log.ts';
import { sendPageChange } from '../page-change.ts';
import { aiRunning } from '../run-status.ts';
import { isAnotherRunning } from '../run-steps.ts';
import { tellOfLeftPage } from './edited-element.ts';

export const ELEMENT_CALL = 'chat.element-edit';

/**
 * `given` are materials for it; what is held for the next request goes along, too, unless it is null. Settles as soon as
 * the run is on its way, so that the menu doesn't hide what happens. Fails when it can't start: the person has been told
 * why, and the menu keeps their request. `giveBack` is called when a run that has started comes to nothing; without it, the
 * element's card has again what was typed there.
 */
export function onAIPromptRun(
  prompt: string,
  context: ElementAiContext,
  given: string[] | null = [],
  giveBack?: () => void,
): Promise<void> {
  return runPrompt(prompt, context, async () => given && consumeHeldMaterials(given), giveBack);
}

/** For one that has waited in line: what is held by now goes with the next request. */
export function runWaitingPrompt(
  prompt: string,
  context: ElementAiContext,
  materialIds: string[],
  giveBack?: () => void,
): Promise<void> {
  return runPrompt(prompt, context, async () => ({ materialIds }), giveBack);
}

async function runPrompt(
  prompt: string,
  context: ElementAiContext,
  takeMaterials: () => Promise<RunMaterials | null>,
  giveBack = cardOf(prompt, context),
): Promise<void> {
  if (inPrivateMode()) return changePartInPlace(prompt, context, giveBack);
  const isWholePage = /^(?:html|body)$/i.test(context.tagName);
  // Runs on elements go side by side; nothing goes beside a run on files.
  const mayJoin = !isWholePage && Boolean(aiRunning.get().cssSelector);
  if (guardAiCall(ELEMENT_CALL) || (!mayJoin && isAnotherRunning()))
    throw new Error('The run cannot start now');
  if (isWholePage) {
    if (!sendPageChange(prompt)) throw new Error('The run cannot start now');
    return;
  }
  addAILogEntry({ type: 'user', source: 'context-menu', content: prompt });
  // What is attached is uploaded first, and another page may be open by then.
  const page = thisOpening();
  const { materialIds = [] } = (await takeMaterials()) ?? {};
  const giveAllBack = () => {
    giveBackMaterials(materialIds);
    giveBack();
  };
  if (context.elements) {
    const { aiEditSeveralElements } = await import('./multi-edit.ts');
    const selectors = context.elements.map(({ cssSelector }) => cssSelector);
    void aiEditSeveralElements(prompt, selectors, materialIds, page, giveAllBack);
  } else {
    const { aiEditOneElement } = await import('./scoped-edit.ts');
    void aiEditOneElement(prompt, context, materialIds, page, giveAllBack);
  }
}

/** Gives the request back to the card in which it was typed. A suggestion that was pressed there is none of the person's words. */
function cardOf(prompt: string, { cssSelector, elements }: ElementAiContext): () => void {
  const pathNow = pathLater(thisOpening().filePath);
  const name = () => requestName(pathNow(), elements ? '' : cssSelector);
  const typed = unsentText(name());
  if (typed.trim() !== prompt.trim()) return () => {};
  const keep = () => {
    if (!signOutBeganAt.get()) putBackText(name(), typed);
  };
  // A run can be over before its card has heard that it is on its way, and has let go of the words.
  return () => void setTimeout(keep);
}

/** This computer changes the page in its file, and nothing of it but what was selected. */
async function changePartInPlace(
  prompt: string,
  context: ElementAiContext,
  giveBack: () => void,
): Promise<void> {
  const cannotStart = new Error('The run cannot start now');
  if (/^(?:html|body)$/i.test(context.tagName)) {
    if (!sendPageChange(prompt)) throw cannotStart;
    return;
  }
  if (guardAiCall(PAGE_EDIT_CALL) || isAnotherRunning()) throw cannotStart;
  const selection = pageSelection(context);
  if (selection.ids.length === 0) {
    showToast(t('aiStatus.elementGone'), { kind: 'info' });
    throw cannotStart;
  }
  if ((context.elements?.length ?? 0) > selection.ids.length) {
    showToast(t('aiStatus.firstOnly', { count: selection.ids.length }), { kind: 'info' });
  }
  const page = thisOpening();
  const { changeInPlace } = await import('../page-edit.ts');
  if (page.isOpen()) return void changeInPlace(prompt, selection);
  tellOfLeftPage(page);
  giveBack();
}
