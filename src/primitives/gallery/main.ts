/*
 * Opens the gallery in the body; without an #icons link, no sheet is passed.
 */
import { openGallery } from './openGallery.ts';

openGallery(document.body, document.querySelector<HTMLLinkElement>('#icons')?.href);
