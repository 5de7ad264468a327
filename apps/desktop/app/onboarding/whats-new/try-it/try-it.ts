// Where "Try it" leads: the best first step from where the person is.
import type { AnswersTarget } from './answers-target.ts';

/**
 * Turns a kind of "Try it" and what is known about the person's place into one plan, without
 * opening or translating anything. leadThere gathers the context, calls planTryIt, and then
 * switches on the plan's step to open the matching door. Where the context lacks what a kind would
 * build on, the plan falls back to making something new, in some cases with a note that says why.
 */
export type TryItKind =
  | ('show-editing' | 'collect-answers' | 'analyze-answers' | 'present-slides')
  | ('chat-ask' | 'chat-make' | 'chat-files' | 'chat-find')
  | ('video-make' | 'video-chat' | 'video-share');

/** What a kind doesn't ask for can be left out. */
export interface TryItContext {
  editablePageOpen?: boolean;
  /**
   * Read only when no editable page is open; null or an empty path counts as no page.
   */
  recentPage?: string | null;
  answers?: AnswersTarget | null;
  latestExplainer?: string | null;
}

/** The keys are those of texts. */
export type TryItPlan =
  | { step: 'spotlight' | 'create-empty' }
  | { step: 'open-then-spotlight' | 'open-export'; path: string }
  | { step: 'ai-edit' | 'open-chat-video'; promptKey: string }
  | { step: 'create'; promptKey: string; noteKey?: string }
  | { step: 'open-analysis'; target: AnswersTarget }
  | { step: 'create-slides'; topicKey: string }
  | { step: 'open-chat'; promptKey: string | null; noteKey?: string }
  | { step: 'create-video'; noteKey?: string };

/**
 * Depends on its arguments alone, so the same kind and context give an equal plan.
 */
export function planTryIt(kind: TryItKind, context: TryItContext): TryItPlan {
  const { editablePageOpen, recentPage, answers, latestExplainer } = context;
  switch (kind) {
    case 'show-editing':
      // The open page wins over a recent one: with editablePageOpen true and recentPage "w/a.html"
      // the step is "spotlight", and the path isn't used.
      if (editablePageOpen) return { step: 'spotlight' };
      return recentPage ? { step: 'open-then-spotlight', path: recentPage } : { step: 'create-empty' };
    case 'collect-answers':
      return editablePageOpen
        ? { step: 'ai-edit', promptKey: 'whatsNew.collect.promptEdit' }
        : { step: 'create', promptKey: 'whatsNew.collect.promptCreate' };
    case 'analyze-answers':
      // An analysis needs a page, a dataset and at least one answer. Page "p", dataset "d" and a
      // count of 3 open it; a count of 0 or an empty datasetId leads to "create" with the note.
      if (answers && answers.realCount > 0 && answers.pageId && answers.datasetId)
        return { step: 'open-analysis', target: answers };
      return {
        step: 'create',
        promptKey: 'whatsNew.analyze.promptCreate',
        noteKey: 'whatsNew.analyze.noAnswers',
      };
    case 'present-slides':
      return { step: 'create-slides', topicKey: 'whatsNew.present.topic' };
    case 'chat-ask':
      return { step: 'open-chat', promptKey: 'whatsNew.chatAsk.prompt' };
    case 'chat-make':
      return { step: 'open-chat', promptKey: 'whatsNew.chatMake.prompt' };
    case 'chat-files':
      return {
        step: 'open-chat',
        promptKey: 'whatsNew.chatFiles.prompt',
        noteKey: 'whatsNew.chatFiles.note',
      };
    case 'chat-find':
      // Null makes carryOut open the chat without a prompt.
      return { step: 'open-chat', promptKey: null };
    case 'video-make':
      return { step: 'create-video' };
    case 'video-chat':
      return { step: 'open-chat-video', promptKey: 'chat.start.videoMsg' };
    case 'video-share':
      return latestExplainer
        ? { step: 'open-export', path: latestExplainer }
        : { step: 'create-video', noteKey: 'whatsNew.videoShare.noVideo' };
    // The union covers the known kinds, but a value cast to it can still arrive here; it gets an
    // empty start even when a page is open.
    default:
      return { step: 'create-empty' };
  }
}
