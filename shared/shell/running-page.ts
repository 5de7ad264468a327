// The address at which somebody's page runs its scripts inside the app's own page. Markup that a frame is given directly
// stands under the policy of the app's page, in which only the app's scripts run; this address has a policy of its own.

/** An empty page, which writes into itself what the page around it sends. */
export const RUNNING_PAGE_PATH = '/__lx/page';
