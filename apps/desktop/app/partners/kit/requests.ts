import type { ApiOptions } from '../../core/service/api-client.ts';

/** Goes with each request: `ask('GET /contractor/jobs', {}, partnerRequest)`. */
export const partnerRequest = { credentials: 'include', silent: true } as const satisfies ApiOptions;
