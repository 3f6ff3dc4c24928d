import { FetchUtils } from '#pelori/util/FetchUtils.ts';

const status = document.querySelector('[role=status]');
try {
  await FetchUtils.doFetch('/station/auth/sessioninfo');
  status?.replaceChildren('The server answers.');
} catch (error) {
  status?.replaceChildren(`The server doesn't answer: ${error}`);
}
