// What the panel reads out of Vyr's answers, and how it sums them up.
import { oneLine } from '#shared/text/one-line.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import type { ElementEdit } from '../../editor/frame/pending-paint.ts';

export interface DiffLine {
  type: 'unchanged' | 'added' | 'removed';
  content: string;
}

/** The markup that an answer suggests; null when it is only talk. */
export function extractHtmlFromResponse(reply: string): string | null {
  const fences = [...reply.matchAll(/```([\w-]*)[^\S\n]*\n?([\s\S]*?)```/g)];
  const html = fences.find(([, label]) => /^html?$/i.test(label!));
  if (html) return html[2]!.trim();
  const first = fences[0]?.[2]?.trim();
  if (first?.startsWith('<')) return first;
  const whole = reply.trim();
  return whole.startsWith('<') && /<\w+[>\s]/.test(whole) ? whole : null;
}

/** The edits of several elements; null when the answer lists none. */
export function extractMultiEditsFromResponse(
  reply: string,
  onUnreadable?: (message: string) => void,
): ElementEdit[] | null {
  const list = /```(?:json)?\s*(\[[\s\S]*?\])\s*```/.exec(reply)?.[1] ?? /\[[\s\S]*\]/.exec(reply)?.[0];
  if (!list) return null;
  try {
    const items = JSON.parse(list) as unknown;
    if (!Array.isArray(items)) return null;
    const edits = items.flatMap((item) =>
      typeof item?.selector === 'string' && typeof item.newHtml === 'string'
        ? [{ cssSelector: item.selector, newHtml: item.newHtml }]
        : [],
    );
    return edits.length ? edits : null;
  } catch (error) {
    onUnreadable?.((error as Error).message);
    return null;
  }
}

/** Beyond this, lines are only told apart at their common beginning and end. */
const MOST_CELLS = 4_000_000;

/** In the order of the page; a changed line stands as it was and then as it would be. */
export function computeDiff(older: string, newer: string): DiffLine[] {
  const [before, after] = [older.split('\n'), newer.split('\n')];
  let start = 0;
  while (start < before.length && start < after.length && before[start] === after[start]) start++;
  let end = 0;
  while (
    end < before.length - start &&
    end < after.length - start &&
    before.at(-1 - end) === after.at(-1 - end)
  )
    end++;
  const unchanged = (lines: readonly string[]) =>
    lines.map((content) => ({ type: 'unchanged' as const, content }));
  return [
    ...unchanged(before.slice(0, start)),
    ...middleOf(before.slice(start, before.length - end), after.slice(start, after.length - end)),
    ...unchanged(before.slice(before.length - end)),
  ];
}

/** One line for a list of answers. */
export function summarizeAssistantContent(content: string, isStreaming: boolean): string {
  const folded = (text: string) => oneLine(text);
  if (isStreaming) {
    const text = folded(content);
    return text.length > 100 ? `…${text.slice(-99)}` : text || translateStandalone('aiPanel.generating');
  }
  if (!content) return translateStandalone('aiPanel.noResponse');
  const talk = folded(content.replace(/```[\s\S]*?```/g, ' '));
  if (talk) {
    const sentence = /^.*?[.!?](?=\s)/.exec(talk)?.[0] ?? talk;
    return sentence.length > 100 ? `${sentence.slice(0, 99)}…` : sentence;
  }
  const language = /```([\w-]+)/.exec(content)?.[1];
  return language
    ? translateStandalone('aiPanel.generatedKind', { kind: language.toUpperCase() })
    : translateStandalone('aiPanel.generated');
}

function middleOf(before: readonly string[], after: readonly string[]): DiffLine[] {
  const removed = (content: string): DiffLine => ({ type: 'removed', content });
  const added = (content: string): DiffLine => ({ type: 'added', content });
  const width = after.length + 1;
  if (!before.length || !after.length || before.length * width > MOST_CELLS)
    return [...before.map(removed), ...after.map(added)];
  const common = new Uint16Array((before.length + 1) * width);
  for (let row = 1; row <= before.length; row++) {
    for (let column = 1; column <= after.length; column++) {
      common[row * width + column] =
        before[row - 1] === after[column - 1]
          ? common[(row - 1) * width + column - 1]! + 1
          : Math.max(common[(row - 1) * width + column]!, common[row * width + column - 1]!);
    }
  }
  const lines: DiffLine[] = [];
  let [row, column] = [before.length, after.length];
  while (row > 0 || column > 0) {
    if (row > 0 && column > 0 && before[row - 1] === after[column - 1]) {
      lines.push({ type: 'unchanged', content: before[--row]! });
      column--;
    } else if (
      column > 0 &&
      (row === 0 || common[row * width + column - 1]! >= common[(row - 1) * width + column]!)
    )
      lines.push(added(after[--column]!));
    else lines.push(removed(before[--row]!));
  }
  return lines.reverse();
}
