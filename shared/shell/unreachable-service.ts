/** On the answer that the desktop program gives in the place of a service that it can't reach. */
export const UNREACHABLE_HEADER = 'X-LX-Unreachable';
