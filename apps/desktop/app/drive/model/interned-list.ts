// Some list answers send repeated values once, in a dictionary by field name. An item then holds, in place of a field,
// its name followed by "Ref" with the value's index:
//   { items: [{ name: 'a', ownerRef: 0 }], dict: { owner: [{ id: 'u1' }] } }

export interface InternedList<Item> {
  items?: Item[];
  dict?: Record<string, ArrayLike<unknown> | Record<string, unknown>>;
}

/** Puts the values back. Items without any reference stay the same objects. */
export function rehydrateInterned<Item extends object>(
  items: unknown,
  dict: InternedList<Item>['dict'] | null,
): Item[] {
  if (!Array.isArray(items)) return [];
  const fields = Object.keys(dict ?? {});
  if (fields.length === 0) return items;
  return items.map((item: Record<string, unknown>) => {
    let whole = item;
    for (const field of fields) {
      const ref = `${field}Ref`;
      if (!(ref in item)) continue;
      if (whole === item) whole = { ...item };
      const values = dict![field] as Record<PropertyKey, unknown>;
      const key = item[ref] as PropertyKey | null | undefined;
      delete whole[ref];
      whole[field] = key === null || key === undefined ? null : (values?.[key] ?? null);
    }
    return whole as Item;
  });
}
