// Goes on with the photo links of this phone when the teammate's screen opens.
import { nativeBridge } from '../native/capabilities.ts';
import { phonePhotos } from '../search/photos-access.ts';
import { pickDeps } from './pick-deps.ts';
import { resumePickJobs } from './serve-links.ts';

export const hereDeps = pickDeps(phonePhotos(nativeBridge));

export const resumeOnPhone = () => resumePickJobs(hereDeps);
