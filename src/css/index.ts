import 'virtual:kit.sass'
import 'virtual:palette.css'
import './colors.sass'
import './house.css'
