/**
 * Boxes that are selected and moved together. Each keeps its place in the page and only names its groups, the latest first:
 * taking that one off uncovers the groups that it was made of.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { recordSteps } from '../../core/operations/record-edit.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';
import { layoutContextFor } from '../layout-contexts.ts';

export const GROUP_ATTR = 'data-lx-group';

export interface GroupChange {
  el: HTMLElement;
  before: string | null;
  after: string | null;
}

/** The boxes that a selection stands for, in the order of the page. */
export function groupUnitsFor(elements: readonly Element[]): HTMLElement[] {
  const units = new Set(elements.flatMap((el) => (el.isConnected ? (coordinateOwnerFor(el) ?? []) : [])));
  return [...units].sort((a, b) => (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1));
}

/** The latest group of a box. */
export function groupIdOf(el: Element): string | null {
  return groupIdsOf(el)[0] ?? null;
}

/** All boxes of the element's latest group, on the same slide or canvas; none when it has no group. */
export function groupMembersOf(el: Element): HTMLElement[] {
  const id = groupIdOf(el);
  if (!id) return [];
  const around = layoutContextFor(el)?.container ?? document.body;
  return [...around.querySelectorAll<HTMLElement>(`[${GROUP_ATTR}~="${CSS.escape(id)}"]`)];
}

/** Two boxes or more that are placed on the same slide, and not one group already. */
export function canGroup(elements: readonly Element[]): boolean {
  const units = groupUnitsFor(elements);
  const contexts = units.map(layoutContextFor);
  const [first] = contexts;
  if (units.length < 2 || !first || first.profile.coordinate === 'flow') return false;
  if (contexts.some((context) => context?.container !== first.container)) return false;
  const ids = new Set(units.map(groupIdOf));
  return ids.size > 1 || ids.has(null);
}

export function canUngroup(el: Element): boolean {
  const unit = coordinateOwnerFor(el);
  return unit !== null && groupIdOf(unit) !== null;
}

/** Groups that are among the elements go into the new one whole. Answers its first member. */
export function groupElements(elements: readonly Element[]): HTMLElement | null {
  if (!canGroup(elements)) return null;
  const id = freshGroupId();
  const members = new Set(
    groupUnitsFor(elements).flatMap((unit) => (groupIdOf(unit) ? groupMembersOf(unit) : [unit])),
  );
  changeGroups([...members], 'Group', (ids) => [id, ...ids]);
  return [...members][0]!;
}

/** Takes the element's latest group apart. Answers who was in it. */
export function ungroupElements(el: Element): HTMLElement[] {
  const id = groupIdOf(el);
  const members = groupMembersOf(el);
  if (members.length) changeGroups(members, 'Ungroup', (ids) => ids.filter((other) => other !== id));
  return members;
}

export function pushGroupChange(changes: readonly GroupChange[], label: string): void {
  if (!changes.length) return;
  const steps = changes.map(
    ({ el, before, after }): UndoEntry => ({
      type: 'attributeChange',
      timestamp: Date.now(),
      elementId: getOrAssignElementId(el),
      domPath: buildDomPath(el),
      cssSelector: buildCssSelector(el),
      attribute: GROUP_ATTR,
      previousValue: before,
      newValue: after,
    }),
  );
  recordSteps(steps, label);
}

/** "g_" and seven letters or digits. */
export function freshGroupId(): string {
  const random = crypto.getRandomValues(new Uint32Array(7));
  return `g_${Array.from(random, (number) => (number % 36).toString(36)).join('')}`;
}

function changeGroups(members: HTMLElement[], label: string, change: (ids: string[]) => string[]): void {
  const changes = members.map((el): GroupChange => {
    const before = el.getAttribute(GROUP_ATTR);
    const after = change(groupIdsOf(el)).join(' ') || null;
    if (after === null) el.removeAttribute(GROUP_ATTR);
    else el.setAttribute(GROUP_ATTR, after);
    return { el, before, after };
  });
  pushGroupChange(changes, label);
  sendContentChanged('body', { elements: members });
}

function groupIdsOf(el: Element): string[] {
  return el.getAttribute(GROUP_ATTR)?.split(/\s+/).filter(Boolean) ?? [];
}
