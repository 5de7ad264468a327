/** The client as a script of its own, so that a page's scripts can use it, too. */
import { dataClient } from './data-client.ts';

(window as { LXDataClient?: unknown }).LXDataClient ??= dataClient;
