/** Whether two formulas only name other cells: one of them may be the other after its row has moved. */
export function areAlike(one: string | null, other: string | null): boolean {
  const [here, there] = [one, other].map((formula) => formula?.replace(/#REF!|\$?[a-z]+\$?\d+/gi, '#'));
  return here !== undefined && here === there;
}
