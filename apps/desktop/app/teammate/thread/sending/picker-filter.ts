// Finds somebody by the first letters of any of their names, among those to whom a file can be sent.
import { foldName, namesOf } from '#shared/asks/results/send-to.ts';

/** What the names are looked up in; the lists may hold more. */
export interface PickerNames {
  recent: readonly unknown[];
  people: readonly { displayName: string }[];
  teams: readonly { name: string }[];
  firms: readonly { firmName: string; person: { displayName: string } }[];
}

/** The lists themselves as long as nothing is typed. */
export function filterPicker<Picker extends PickerNames>(picker: Picker, query: string): Picker {
  const wanted = foldName(query);
  if (!wanted) return picker;
  const fits = (name: string): boolean => {
    const folded = foldName(name);
    return folded.startsWith(wanted) || namesOf(name).some((word) => word.startsWith(wanted));
  };
  return {
    ...picker,
    recent: [],
    people: picker.people.filter(({ displayName }) => fits(displayName)),
    teams: picker.teams.filter(({ name }) => fits(name)),
    firms: picker.firms.filter(({ firmName, person }) => fits(firmName) || fits(person.displayName)),
  };
}
