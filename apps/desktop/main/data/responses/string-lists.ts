// Lists of texts in answers. Pages of every age save them, some as one text.

/** `wrap`: which single values become a list of one; "any" means numbers and truth values, too. */
export function coerceJsonStringArray(value: unknown, wrap: 'none' | 'string' | 'any' = 'any'): unknown {
  if (typeof value === 'number' || typeof value === 'boolean') return wrap === 'any' ? [String(value)] : value;
  if (typeof value !== 'string') return value;
  const text = value.trim();
  if (text.startsWith('[')) {
    try {
      const list: unknown = JSON.parse(text);
      if (Array.isArray(list)) return list;
    } catch {
      // Somebody has written it so.
    }
  }
  return text && wrap !== 'none' ? [text] : value;
}
