/**
 * In a page whose scripts draw, the person's changes are put into a newer version as everywhere else. What stands on the screen is then that
 * page with what is new in it: all that was drawn there stays.
 */
import { carryChange, inPage, type OtherPage } from '#shared/page/dom/carried-change.ts';
import { ElementsById } from '#shared/page/dom/carried-operation.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { isTypingNow } from '../history/cut-typing.ts';
import { keepingStage } from '../history/page-snapshot.ts';
import { cleanEditorChromeFrom } from '../operations/clean-markup.ts';
import { CARET_MARK, withoutMarks } from '../operations/inner-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { putInner } from '../operations/put-inner.ts';
import { followAttributes } from '../operations/settle-children.ts';
import { BODY, elementKeyFns } from './element-keys.ts';
import { cleanInner, innerWithCaret, keepTyping, nameNewParagraphs, reinstateTyping } from './kept-typing.ts';
import { mergeDrawing, mergeTyping } from './merge-typing.ts';
import { type ChangedPlace, placesOf } from './own-changes.ts';
import { withOneValueEach } from './own-values.ts';
import { replacing, takeUnheard } from './unheard-operations.ts';
import type { VersionBefore } from './version-before.ts';

const { keyOf, find } = elementKeyFns(ELEMENT_ID_ATTRS);
const inert = document.implementation.createHTMLDocument('');

/** Shows what is new in `incoming`. Answers what the shell has to be told. */
export function mergeWritten(editing: HTMLElement | null, before: VersionBefore, incoming: Document): EditOp[] {
  const mine = before.page.cloneNode(true) as Document;
  const ids = new ElementsById(mine.body);
  const changed = takeUnheard(mine, ids);
  const marked = editing ? markCaret(editing, ids) : [];
  for (const el of marked) changed.add(el);
  const told = placesOf(changed, incoming, keyOf, find).flatMap((place) => mergePlace(place, before) ?? []);
  for (const el of marked) putInner(el, withoutMarks(cleanInner(el)));
  keepingStage(() => carryChange(mine.body, incoming.body, screen(editing), document.body));
  return told;
}

/** Where the person is writing, the words around the caret stay. */
function markCaret(editing: HTMLElement, { find }: ElementsById): Element[] {
  const [was, now] = [cleanInner(editing), innerWithCaret(editing)].map((inner) => {
    const copy = inert.importNode(editing, false);
    copy.innerHTML = inner;
    return copy;
  });
  return was!.isEqualNode(now!) ? [] : (carryChange(was!, now!, inPage(find)) ?? []);
}

function mergePlace(place: ChangedPlace, before: VersionBefore): EditOp | null {
  const { el, key, counterpart } = place;
  const was = before.innerOf(counterpart, key);
  if (!was) return null;
  const [mine, theirs] = [cleanInner(el), was.newer ?? cleanInner(counterpart)];
  const merge = el.matches('[data-lx-draw]') ? mergeDrawing : mergeTyping;
  const isWriting = mine.includes(CARET_MARK) && isTypingNow();
  const merged = merge(...withOneValueEach(place, [was.inner, mine, theirs]), true, isWriting, was.kept);
  if (merged === null || withoutMarks(merged) === theirs) return null;
  const shownBefore = opOuterHTML(counterpart);
  putInner(counterpart, withoutMarks(merged));
  nameNewParagraphs(counterpart, merged);
  return replacing(counterpart, opOuterHTML(counterpart), shownBefore);
}

/** The page on the screen. Where the person is writing, the caret and what is selected stay. */
function screen(editing: HTMLElement | null): OtherPage {
  const { find: findLive } = new ElementsById(document.body);
  return {
    find: findLive,
    left: new Map(),
    read(el) {
      const copy = inert.importNode(el, false);
      cleanEditorChromeFrom(copy);
      copy.innerHTML = cleanInner(el);
      return copy;
    },
    write(el, next) {
      followAttributes(el, next);
      if (editing && (el.contains(editing) || editing.contains(el))) {
        const place = { el: el as HTMLElement, key: keyOf(el) ?? BODY, counterpart: next };
        reinstateTyping(keepTyping(place, { inner: cleanInner(el), exact: true }), find);
      } else putInner(el, cleanInner(next));
      return el;
    },
  };
}
