// Runs in the hidden page that a booking widget frames.
import { sitesHostBeside } from '#shared/shell/local-hosts.ts';
import { SITES_DOMAIN } from '../../core/settings.ts';
import { probeRole } from './role-probe.ts';

// Without a setting, the sites stand beside the app.
void probeRole(window, SITES_DOMAIN || `sites.${sitesHostBeside(location.host)}`);
