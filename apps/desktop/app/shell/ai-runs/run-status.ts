// What the shell's own AI work is doing. At most one run writes it at a time; the empty text shows nothing.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

export interface AiRunStatus {
  active: boolean;
  status: string;
  /** Percent, set by runs that create pages. */
  progress?: number;
  errorKind?: string;
  /** How a run that didn't fail has ended. */
  ended?: 'done' | 'stopped';
  /** The element that an element run works on. */
  cssSelector?: string;
  /** Sends the same request once more. */
  retry?: () => void;
  /** Opens the person's request again, to be changed. */
  editRequest?: () => void;
}

export const aiRunning = createStore<AiRunStatus>({ active: false, status: '' });

/** The page that the run writes, and whether it streams into that page's frame right now. */
export const aiTarget = createStore<{ path: string | null; streaming: boolean }>({
  path: null,
  streaming: false,
});

/** The edit of a folder that runs, or that has failed. */
export const folderEditGen = createStore<{ folderPath: string; status: 'generating' | 'error' } | null>(null);

/** The page that is being written or changed, and is only watched meanwhile. */
export const fileEditGen = createStore<WatchedPage | null>(null);

export interface WatchedPage {
  filePath: string;
  /** As it looks now; empty before there is anything to see. */
  html: string;
  /** "folder" for something new, "file" for a change of what is there. */
  kind: 'file' | 'folder';
  /** It is whole, and about to be given back. */
  isDone?: boolean;
}

/** What the person asked of a page last, until that is done. */
export const lastAiEditRequest = createStore<{ path: string; prompt: string } | null>(null);

/** The empty text when the last request was about another page. */
export function typedRequestFor(filePath: string): string {
  const request = lastAiEditRequest.get();
  return request?.path === filePath ? request.prompt : '';
}

/** An AI run is writing this page at this moment. */
export function genActive(filePath: string): boolean {
  const target = aiTarget.get();
  return aiRunning.get().active && target.streaming && target.path === filePath && isHtmlName(filePath);
}

export function clearStatus(): void {
  aiRunning.set({ active: false, status: '' });
}

/** Says that the run is done, or was stopped. */
export function showEnd(ended: 'done' | 'stopped'): void {
  aiRunning.set({ active: false, status: endWords(ended), ended });
}

/** The same for a moment. What a later run says meanwhile stays. */
export function showEndBriefly(ended: 'done' | 'stopped', staysMs?: number): void {
  showBriefly(endWords(ended), { ended, staysMs });
}

export function showBriefly(
  status: string,
  { ended, staysMs = 2000 }: { ended?: 'done' | 'stopped'; staysMs?: number } = {},
): void {
  const shown: AiRunStatus = { active: false, status, ended, cssSelector: '' };
  aiRunning.set(shown);
  setTimeout(() => aiRunning.get() === shown && clearStatus(), staysMs);
}

/** For work that may go on beside a run on files. As long as there is one, that tells of itself, and nothing else may begin. */
export function statusBeside(): (isActive: boolean, status: string, ended?: 'done') => void {
  let own: AiRunStatus | null = null;
  return (isActive, status, ended) => {
    const now = aiRunning.get();
    if (now.active && now !== own) return;
    own = isActive ? { active: true, status } : null;
    if (own) aiRunning.set(own);
    else showBriefly(status, { ended });
  };
}

function endWords(ended: 'done' | 'stopped'): string {
  return t(ended === 'done' ? 'aiStatus.done' : 'aiRecovery.stopped');
}
