// `npm run build`: makes this copy ready to start, while another one may still be running.
import { build, checkNode, install, mayBuild, stop } from './prepare.mjs'

checkNode()
if (!mayBuild())
  stop('Nothing can be written to this folder. Run “npm run build” as the user who owns it.')
install()
build()
