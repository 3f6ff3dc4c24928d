export class EventMarkerFactory {}
