// The request functions that AI calls are given: whoever answers the call, the caller sees an answer of the service.

/** For what the person has asked for and waits for. */
export const aiFetch: typeof fetch = (target, options) => fetch(target, options);

/** For what nobody waits for: it lets everything else go first. */
export const aiFetchBackground: typeof fetch = (target, options) =>
  fetch(target, { ...options, priority: 'low' });
