// Brings the children of the copy's body in line with another body, by their ids: the ones that both have stay as they
// are in the copy, new ones come in whole, and the order is that of the other body.

import { elementIdOf, idsIn } from '#shared/page/dom/id-marks.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import { beforeChange } from './source-text.ts';

/** Refuses, and changes nothing, where ids are missing, double or would stand in two places. */
export function reconcileBodyChildrenFrom(copy: Document, payload: Document): { applied: boolean } {
  const refused = { applied: false };
  if (!copy.body || !payload.body) return refused;
  const ours = keyedChildren(copy.body);
  const theirs = keyedChildren(payload.body);
  if (!ours || !theirs?.size) return refused;
  const arriving = [...theirs].filter(([id]) => !ours.has(id));
  if (arriving.length) {
    const known = idsIn(copy);
    for (const [id, child] of arriving) {
      if (known.has(id) || [...idsIn(child)].some((inner) => known.has(inner))) return refused;
    }
  }
  if (sameOrder([...ours.keys()], [...theirs.keys()])) return { applied: true };

  beforeChange(copy);
  for (const [id, child] of ours) if (!theirs.has(id)) child.remove();
  let place = nextKeyable(copy.body.firstElementChild);
  for (const [id, child] of theirs) {
    const el = ours.get(id) ?? copy.importNode(child, true);
    if (el === place) place = nextKeyable(place.nextElementSibling);
    else copy.body.insertBefore(el, place);
  }
  return { applied: true };
}

/** One line about markup that could not be landed, for the log. */
export function describePayloadShape(payload: string): string {
  if (!payload) return 'nothing — no markup and no ops';
  if (/^\s*<(?:body|html|!doctype)[\s>]/i.test(payload)) {
    return `body-rooted (${payload.length} bytes) — a whole-document change the reconcile could not key`;
  }
  try {
    const names = [...inertTemplate(payload).content.children].map((el) => el.localName);
    if (!names.length) return `no element at the root (${payload.slice(0, 60)}…)`;
    if (names.length === 1) return `one <${names[0]}> with no element id`;
    const start = payload.slice(0, 90).replace(/\s+/g, ' ');
    return `a fragment of ${names.length} elements (${names.slice(0, 4).join(', ')}) starting "${start}"`;
  } catch {
    return 'unparseable markup';
  }
}

/** Null when some child can't be told by its id. */
export function keyedChildren(body: Element): Map<string, Element> | null {
  const children = new Map<string, Element>();
  for (const node of body.childNodes) {
    if (node instanceof Text && node.data.trim()) return null;
    if (!(node instanceof Element) || !isKeyable(node)) continue;
    const id = elementIdOf(node);
    if (!id || children.has(id)) return null;
    children.set(id, node);
  }
  return children;
}

/** Children that carry an id in every page. */
function isKeyable(el: Element): boolean {
  return !UNIDENTIFIED_ELEMENTS.has(el.localName) && !el.hasAttribute(OVERLAY_ATTR);
}

function nextKeyable(from: Element | null): Element | null {
  let at = from;
  while (at && !isKeyable(at)) at = at.nextElementSibling;
  return at;
}

function sameOrder(a: string[], b: string[]): boolean {
  return a.length === b.length && a.every((id, i) => id === b[i]);
}
