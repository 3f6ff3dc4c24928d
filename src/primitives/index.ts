/** The elements as a library of their own. The application loads its modules one by one. */
export { AlarmIconElement } from './components/alarmicon/AlarmIconElement.ts';
export { AlphanumericElement } from './components/alphanumeric/AlphanumericElement.ts';
export { CheckboxElement } from './components/checkbox/CheckboxElement.ts';
export { ComboboxElement } from './components/combobox/ComboboxElement.ts';
export { FilterTabsElement } from './components/filtertabs/FilterTabsElement.ts';
export { LedElement } from './components/led/LedElement.ts';
export { MessageIconElement } from './components/messageicon/MessageIconElement.ts';
export { NotificationElement } from './components/notifications/NotificationElement.ts';
export { DonutElement } from './components/radial-components/donut/DonutElement.ts';
export { RadialGaugeElement } from './components/radial-components/radial-gauge/RadialGaugeElement.ts';
export { Environment } from './components/shared/Environment.ts';
export { StatusIconElement } from './components/statusicon/StatusIconElement.ts';
export { NotificationType } from './interfaces/INotification.ts';
export { Status } from './interfaces/IStatusIcon.ts';
