/** Percent-decoded; a text such as "50% off" is no encoding, and stays as it is. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
