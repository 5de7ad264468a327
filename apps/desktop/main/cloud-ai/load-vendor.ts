// A maker's file, and with it its client library, is loaded at the first use.
import type { AIProvider } from '#shared/device-ai/providers.ts';
import type { Vendor } from './vendor.ts';

const VENDORS: Record<AIProvider, () => Promise<{ vendor: Vendor }>> = {
  anthropic: () => import('./anthropic.ts'),
  openai: () => import('./openai.ts'),
  google: () => import('./google.ts'),
};

export async function loadVendor(provider: AIProvider): Promise<Vendor> {
  return (await VENDORS[provider]()).vendor;
}
