/** What a step of the history is about: its kind, as people are told, and the element that shows it. */
import type { HistoryKind } from '#shared/frame/frame-channels.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { stepsOf } from '../ai-edits/ai-edit-entry.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';

export function historyKind(entry: UndoEntry | null | undefined): HistoryKind {
  switch (entry?.type) {
    case 'textEdit':
      return 'text';
    case 'styleChange':
    case 'formatChange':
    case 'attributeChange':
    case 'deckRecolour':
    case 'docDesign':
      return 'style';
    case 'pageDesign':
      return entry.isByVyr ? 'ai' : 'style';
    case 'elementInsert':
      return 'insert';
    case 'elementDelete':
      return 'delete';
    case 'elementReorder':
      return 'move';
    case 'aiEdit':
      return 'ai';
    default:
      return 'change';
  }
}

/** The id of the element that an entry is about; of several, the first that names one. */
export function historyTargetId(entry: UndoEntry): string | null {
  if ('elementId' in entry && typeof entry.elementId === 'string') return entry.elementId;
  const inner = entry.type === 'composite' ? entry.operations : entry.type === 'aiEdit' ? stepsOf(entry) : [];
  for (const each of inner) {
    const id = historyTargetId(each);
    if (id) return id;
  }
  return null;
}

export function historyTarget(entry: UndoEntry): Element | null {
  const id = historyTargetId(entry);
  return (id && liveElementsByIds([id])[0]) || null;
}
