/** What a site's own shape may import as "pelori": the page's one instance of each. */
export { ViewModelSelector } from '#pelori/viewmodels/ViewModelSelector.ts';
