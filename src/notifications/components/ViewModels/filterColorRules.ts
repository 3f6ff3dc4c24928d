import { RecommendationState } from '#notifications/interfaces/IConstants.ts';

/**
 * The style rules of the filter tabs. Names and colours come from the display's configuration: neither may bring a rule of its
 * own.
 */
export function filterColorRules(filters: readonly { name: string; color: string }[]): string {
  const rules = filters.map(({ name, color }) => {
    if (!CSS.supports('color', color)) return '';
    const state = name.toLowerCase();
    const hasButton = state === RecommendationState.Shelved || state === RecommendationState.Progress;
    const tab = CSS.escape(name);
    return (
      (hasButton ? `:root { --recommendation_${state}: ${color} !important; }` : '') +
      `div.${tab}-separator { background: ${color} !important; }` +
      `button.${tab}-selected { border-bottom: solid ${color} !important; }`
    );
  });
  return rules.join('');
}
