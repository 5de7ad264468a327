// The last look at every request of a partition's pages: it finds the files of an app that was loaded from the disk,
// drops advertising, and while Private Mode keeps AI off the cloud it drops every AI request before it leaves.
import { existsSync } from 'node:fs';
import type { DesktopHost, Partition } from '../../platform/host.ts';
import { apiRedirectFor, assetRedirectFor } from './file-addresses.ts';
import { aiRouteFamily, isAdRequestUrl, isAiRequestUrl } from './request-kinds.ts';

export interface NetBackstopOptions {
  /** The service's origin. */
  api: string;
  /** The folder with the app's files. */
  rendererDir: string;
  /** Whether Private Mode keeps AI off the cloud now. */
  isCloudPrivateAi: () => boolean;
}

export function installNetBackstop(host: DesktopHost, partition: Partition, options: NetBackstopOptions): void {
  const { api, rendererDir, isCloudPrivateAi } = options;
  host.filterRequests(partition, {
    before({ url, method }) {
      const redirect = apiRedirectFor(url, api) ?? assetRedirectFor(url, rendererDir, existsSync, api);
      if (redirect) return { redirect };
      if (isAdRequestUrl(url)) return 'cancel';
      if (!isAiRequestUrl(url) || !isCloudPrivateAi()) return undefined;
      console.warn(`[net-backstop] blocked an AI request (${method} ${aiRouteFamily(url)})`);
      return 'cancel';
    },
  });
}
