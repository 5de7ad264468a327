/** What stands otherwise than before: all else may have been changed elsewhere meanwhile, and isn't this person's to bring back. */
export function changesOf<Fields extends object>(fields: Fields, before: Fields): Partial<Fields> {
  const changed = Object.entries(fields).filter(([name, value]) => before[name as keyof Fields] !== value);
  return Object.fromEntries(changed) as Partial<Fields>;
}
