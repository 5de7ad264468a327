// Runs in the hidden page that a booking widget frames.
import { SITES_DOMAIN } from '../../core/settings.ts';
import { probeRole } from './role-probe.ts';

void probeRole(window, SITES_DOMAIN);
