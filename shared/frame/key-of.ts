// Which key was pressed, for everything that answers to keys.

interface PressedKey {
  key: string;
  isComposing?: boolean;
  keyCode: number;
  /** React's events have it here. */
  nativeEvent?: { isComposing?: boolean };
}

/**
 * Null while an input method composes: Enter then takes the characters, and Escape gives them up. Some browsers tell the key
 * that ends it only after that, with the code for such keys.
 */
export function keyOf({ key, isComposing, keyCode, nativeEvent }: PressedKey): string | null {
  return isComposing || nativeEvent?.isComposing || keyCode === COMPOSED ? null : key;
}

const COMPOSED = 229;
