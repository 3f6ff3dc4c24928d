/** What a site's own shape may import as "pelori": the page's one instance of each. */
export { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
export { MultiValuePointParamViewModel } from '#pelori/viewmodels/MultiValuePointParamViewModel.ts';
export { PointParamViewModel } from '#pelori/viewmodels/PointParamViewModel.ts';
export { ViewModelSelector } from '#pelori/viewmodels/ViewModelSelector.ts';
