import { openLimitsTrendGallery } from './openLimitsTrendGallery.ts';

openLimitsTrendGallery(document.body, new URLSearchParams(location.search));
