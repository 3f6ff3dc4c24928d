export { default } from 'knockout';
