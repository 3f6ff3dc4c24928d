declare module 'CorvaneServices' {
  const CorvaneServicesLibrary: new () => import('./CorvaneServices.ts').CorvaneServices;
  export default CorvaneServicesLibrary;
}
