import { openTrendGallery } from './openTrendGallery.ts';

openTrendGallery(document.body, new URLSearchParams(location.search));
