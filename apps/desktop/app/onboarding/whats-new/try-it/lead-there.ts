// Carries out what "Try it" promises. Some of it has to be looked up first: when the person has gone on to something else by
// then, nothing opens over that.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { lastTypedAt } from '../../../editor/reports/last-typing.ts';
import { isAnythingOver, type QuietMomentProps } from '../../moment-host.ts';
import { latestExplainerIn } from '../../tips/latest-explainer.ts';
import { findAnswers } from './find-answers.ts';
import { planTryIt, type TryItContext, type TryItKind, type TryItPlan } from './try-it.ts';

/** The page may not be ready for the first. It shows one of them. */
const SPOTLIGHT_TRIES_MS = [0, 700, 1800];
const SPOTLIGHT_NONCE = 'whats-new';

const log = createLogger('whats-new');

export interface TryItPlace extends QuietMomentProps {
  t: Translate;
}

/** `place` answers how things are at that moment; `onPlan` hears what comes of it. Never rejects. */
export async function leadThere(
  kind: TryItKind,
  place: () => TryItPlace,
  onPlan: (plan: TryItPlan) => void,
): Promise<void> {
  try {
    const asked = { at: Date.now(), filePath: place().facts.filePath };
    const looksUp = kind === 'video-share' || kind === 'analyze-answers';
    const context = looksUp ? await lookUp(kind) : contextAt(kind, place());
    const hasGoneOn = lastTypedAt() > asked.at || place().facts.filePath !== asked.filePath || isAnythingOver();
    if (looksUp && hasGoneOn) return;
    const plan = planTryIt(kind, context);
    onPlan(plan);
    await carryOut(plan, place);
  } catch (failure) {
    log.error('[whats-new] try-it failed', failure);
  }
}

function contextAt(kind: TryItKind, { facts, doors }: TryItPlace): TryItContext {
  const editablePageOpen = facts.editor !== null;
  if (kind !== 'show-editing' || editablePageOpen) return { editablePageOpen };
  try {
    return { recentPage: doors.findRecentPage() };
  } catch {
    return {};
  }
}

async function lookUp(kind: 'video-share' | 'analyze-answers'): Promise<TryItContext> {
  const workspace = activeWorkspace.get();
  return kind === 'video-share'
    ? { latestExplainer: await latestExplainerIn(workspace?.slug) }
    : { answers: await findAnswers(workspace?.id) };
}

async function carryOut(plan: TryItPlan, place: () => TryItPlace): Promise<void> {
  const { doors, t } = place();
  switch (plan.step) {
    case 'spotlight':
      pointAtText(place);
      break;
    case 'open-then-spotlight':
      try {
        await doors.openPage(plan.path);
        pointAtText(place);
      } catch (failure) {
        log.warn('[whats-new] open recent page failed', String(failure).slice(0, 80));
        doors.openComposer();
      }
      break;
    case 'ai-edit':
      doors.openAiEdit(t(plan.promptKey));
      break;
    case 'create':
      doors.openComposer(t(plan.promptKey));
      break;
    case 'create-empty':
      doors.openComposer();
      showToast(t('whatsNew.edit.noPage'));
      break;
    case 'open-analysis':
      doors.openResponsesAnalysis({ pageId: plan.target.pageId, filePath: plan.target.filePath ?? '' });
      break;
    case 'create-slides':
      doors.openSlidesCreate(t(plan.topicKey));
      break;
    case 'open-chat':
      doors.openChat(plan.promptKey ? t(plan.promptKey) : undefined);
      break;
    case 'open-chat-video':
      doors.openChat(t(plan.promptKey));
      break;
    case 'create-video':
      doors.openVideoCreate();
      break;
    case 'open-export':
      doors.openExplainerExport(plan.path);
  }
  if ('noteKey' in plan && plan.noteKey) showToast(t(plan.noteKey));
}

/** Shows in the open page that its words can be changed. `path` is that of the page at the first try. */
function pointAtText(place: () => TryItPlace, path = '', [wait, ...others] = SPOTLIGHT_TRIES_MS): void {
  if (wait === undefined) return;
  setTimeout(() => {
    const { facts, doors, t } = place();
    const shown = facts.filePath ?? '';
    // They have opened another one meanwhile.
    if (path && shown !== path) return;
    const words = t('whatsNew.edit.spotlight');
    // These are written in without picking anything first: the page has nothing to point at.
    if (facts.editor === 'doc' || facts.editor === 'sheet') showToast(words);
    else {
      doors.spotlight(words, SPOTLIGHT_NONCE);
      pointAtText(place, shown, others);
    }
  }, wait);
}
