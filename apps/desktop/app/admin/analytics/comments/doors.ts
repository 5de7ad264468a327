// By which doors people come to a comment box in the editor.
import { type CommentUse, isToolbarVia } from '#shared/service/admin/analytics/comments.ts';
import { labelFor } from '../sheet/labels.ts';
import { rate } from '../sheet/rates.ts';

type Ui = Partial<CommentUse> | null | undefined;

const DOOR_LABEL: Readonly<Record<string, string>> = {
  toolbar_button: 'Comment button',
  toolbar_menu: 'Menu of the toolbar',
  selection: 'Selected words',
  element_menu: 'Menu of an element',
  thread: 'An open thread',
  shortcut: 'By keys',
};

export interface Door {
  key: string;
  label: string;
  kind: 'toolbar' | 'page';
  opens: number;
  people: number;
  converted: number;
}

/** Those of the toolbar come first, and of each kind the most used. */
export function editorDoors(ui: Ui): Door[] {
  const doors = (ui?.doors?.rows ?? []).map(({ via, opens, people, converted }): Door => {
    const kind = isToolbarVia(via) ? 'toolbar' : 'page';
    return { key: via, label: labelFor(DOOR_LABEL, via), kind, opens, people, converted };
  });
  const rank = ({ kind }: Door): number => (kind === 'toolbar' ? 0 : 1);
  return doors.sort((a, b) => rank(a) - rank(b) || b.opens - a.opens || b.people - a.people);
}

export type DoorSummary = Record<
  'toolbarShareOfOpens' | 'toolbarShareOfOpeners' | 'toolbarConversion' | 'pageConversion' | 'reach',
  number | null
>;

/** Fractions; null where there is nothing to take a share of. */
export function summarizeDoors(ui: Ui): DoorSummary {
  const { doors, reach } = ui ?? {};
  const ratio = (part: number, whole: number): number | null => rate(part, whole).value;
  return {
    toolbarShareOfOpens: doors ? ratio(doors.toolbarOpens, doors.opens) : null,
    toolbarShareOfOpeners: doors ? ratio(doors.toolbarPeople, doors.people) : null,
    toolbarConversion: doors ? ratio(doors.toolbarConverted, doors.toolbarOpens) : null,
    pageConversion: doors
      ? ratio(doors.converted - doors.toolbarConverted, doors.opens - doors.toolbarOpens)
      : null,
    reach: doors && reach ? ratio(reach.toolbarPeople, reach.active) : null,
  };
}
