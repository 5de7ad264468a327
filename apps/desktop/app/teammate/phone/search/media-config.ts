// What the service has set up for the phone's photos.
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { TeammateConfig } from '#shared/teammate/routes.ts';
import { apiCall } from '../../../core/service/api-client.ts';

export type PhoneMediaConfig = Pick<TeammateConfig, 'phoneMedia' | 'models'>;

let loading: Promise<PhoneMediaConfig | null> | null = null;

/** Asked once in a page; null, and asked anew the next time, when the service doesn't answer. */
export function phoneMediaConfig(): Promise<PhoneMediaConfig | null> {
  loading ??= teammateAsker(apiCall)('GET /teammate/config', {}).catch(() => {
    loading = null;
    return null;
  });
  return loading;
}
