// The service's hidden pages. They outlive the request that opens the first of them, and serve everybody.
import type { HiddenPage, HiddenPageOptions } from '../../desktop/platform/host.ts';
import { HiddenPages } from '../../desktop/platform/windows/hidden-pages.ts';
import { seeingAll } from '../sharing/seen-store.ts';

export class ServicePages extends HiddenPages {
  override open(wanted: HiddenPageOptions): Promise<HiddenPage> {
    return seeingAll(() => super.open(wanted));
  }
}
