/** For a site's own displays: what none of ours uses. They load it as "lib/utilities.js". */
export { CallupDiagnosticsLogger } from '#core/logging/CallupDiagnosticsLogger.ts';
export { CallupDiagnosticsLogLevel } from '#core/logging/CallupDiagnosticsLogLevel.ts';
export { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
export { draggableElement } from '#core/utils/draggableElement.ts';
export { SorvikTsLocalStorage } from '#core/utils/SorvikTsLocalStorage.ts';
export { EnvironmentUtils } from '#pelori/page/EnvironmentUtils.ts';
