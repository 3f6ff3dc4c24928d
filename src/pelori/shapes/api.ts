/** What a site's own shapes and pages may import as "pelori": the page's one instance of each. */
export { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
export { MultiValuePointParamViewModel } from '#pelori/elements/MultiValuePointParamViewModel.ts';
export { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
export { ViewModelSelector } from '#pelori/elements/ViewModelSelector.ts';
export { DataTableUtils } from '#pelori/tables/DataTableUtils.ts';
