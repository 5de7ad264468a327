// The scripts of the test runner stand in the page of each test. They would count as that page's own, which draw in it.
import { PRELOAD_ATTR } from '#shared/page/editor-marks.ts';

for (const script of document.scripts) script.setAttribute(PRELOAD_ATTR, '');
