import { FetchUtils } from '#pelori/util/FetchUtils.ts';

const status = document.querySelector('[role=status]');
FetchUtils.doFetch('/station/auth/sessioninfo').then(
  () => status?.replaceChildren('The server answers.'),
  (error) => status?.replaceChildren(`The server doesn't answer: ${error}`),
);
