// Where the small picture of an item is loaded from.
import { apiResourceUrl } from '../../../core/service/api-address.ts';

/** The address that a stored thumbnail loads from. */
export function thumbSrc(address: string): string {
  return apiResourceUrl(address);
}
