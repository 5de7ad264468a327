/** Both ends of what is selected, by their lines: the end that was put down first, and the one that moves with the keys. */
import { type CaretLine, lineAt } from '../../core/history/history-caret.ts';
import { rangeAtTextOffset } from '../session/text-offsets.ts';

interface End {
  node: Node;
  offset: number;
  line: CaretLine | null;
}

/**
 * To be called before a change that leaves the words alone. Answers how to select the same ones behind it, by the same end: the browser may
 * have reached into the next line, or turned the selection round. Ends that are right stay in the elements in which they are.
 */
export function noteSelected(): () => void {
  const before = selectedEnds();
  return () => {
    const now = before && selectedEnds();
    if (!now) return;
    const isTurned = now.isBackwards !== before.isBackwards;
    const found = isTurned ? [now.focus, now.anchor] : [now.anchor, now.focus];
    const [anchor, focus] = [before.anchor, before.focus].map((end, at) => placeOf(end, found[at]!));
    const isRight = !isTurned && anchor === now.anchor && focus === now.focus;
    if (!isRight) getSelection()!.setBaseAndExtent(anchor!.node, anchor!.offset, focus!.node, focus!.offset);
  };
}

function placeOf({ line }: End, now: End): Pick<End, 'node' | 'offset'> {
  const isThere = line?.el === now.line?.el && line?.at === now.line?.at;
  const place = isThere || !line?.el.isConnected ? null : rangeAtTextOffset(line.el, line.at);
  return place ? { node: place.startContainer, offset: place.startOffset } : now;
}

/** Null without a selection. */
function selectedEnds(): { anchor: End; focus: End; isBackwards: boolean } | null {
  const selection = getSelection();
  if (!selection?.rangeCount || !selection.anchorNode || !selection.focusNode) return null;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  const { startContainer, startOffset } = selection.getRangeAt(0);
  return {
    anchor: endAt(anchorNode, anchorOffset),
    focus: endAt(focusNode, focusOffset),
    isBackwards: !selection.isCollapsed && startContainer === focusNode && startOffset === focusOffset,
  };
}

function endAt(node: Node, offset: number): End {
  return { node, offset, line: lineAt(document.body, node, offset) };
}
