// The program was started again: a window of its earlier start has no key to the new one. Each of its requests is refused
// with this code.
export const WINDOW_ENDED = 'WINDOW_ENDED';
