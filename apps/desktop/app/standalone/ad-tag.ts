// Runs in the head of the web page, before the app.
import { loadGoogleTag } from '../core/ads/google-tag.ts';
import { captureConnectLink } from '../core/asks/connect-link.ts';
import { captureMainAppInvite } from '../core/asks/invite-stash.ts';
import { ADS_TAG_ID } from '../core/settings.ts';

// The tag reads the address, which may hold the secret of an invitation.
if (ADS_TAG_ID) {
  captureConnectLink();
  captureMainAppInvite();
  loadGoogleTag(ADS_TAG_ID);
}
