// The words for a value that can be asked for, such as a tax number.

/** Its name, as a heading. */
export function fieldLabelKey(id: string): string {
  return `teammate.field.${fieldKey(id)}`;
}

/** The same inside a sentence. */
export function fieldInlineKey(id: string): string {
  return `teammate.field.inline.${fieldKey(id)}`;
}

function fieldKey(id: string): string {
  return id.replaceAll('.', '_');
}
