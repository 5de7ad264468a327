const MOST = 8;

/**
 * Of the saves that had no answer, oldest first, those that the file may hold. While the line is away there are many, and none of these
 * arrives: one from right before that may have, or one from after it.
 */
export function likelyArrived<T>(saves: readonly T[]): readonly T[] {
  return saves.length > MOST ? [...saves.slice(0, MOST / 2), ...saves.slice(-MOST / 2)] : saves;
}
