// Runs in the head of the web page, before the app.
import { loadGoogleTag } from '../core/ads/google-tag.ts';
import { ADS_TAG_ID } from '../core/settings.ts';

loadGoogleTag(ADS_TAG_ID);
