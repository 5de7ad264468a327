const GIVEN_BACK = ['failed', 'error', 'cancelled'];

/** Of a run in this state: Vyr has its request at work, or has done it. */
export function hasTaken(state = ''): boolean {
  return !GIVEN_BACK.includes(state.toLowerCase());
}
