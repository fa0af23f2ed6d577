export { NewOrganization as default } from '../spaces/newOrganizationScreen';
